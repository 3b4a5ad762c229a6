/*
 * Looks for leaks in the patient portal by comparing its answers with the database. For each
 * demonstration patient it signs in, joins all the listed answers into one text and searches that
 * for ids and staff texts which must not be there. The forbidden values are queried from the
 * store, not written down, so they follow the seed data. A second check asks for every media file
 * in the clinic and expects just the patient's shared ones to open.
 */
import { expect, test } from "vitest";
import type { SharedAlbum } from "../../../src/data/records/portal.ts";
import { allAreas } from "../../all-areas.ts";
import { openClinic } from "../../clinic-fixture.ts";
import { demoPortalUsers } from "../../seed/portal.ts";
import { signIn } from "./patient-fixture.ts";

const reads = [
  ...["me", "patient", "upcoming", "plan", "advice", "regimens"],
  ...["albums", "media/reports", "queries", "notifications"],
];

/** Runs in the clinic with all demonstration records. */
test.each(Object.values(demoPortalUsers))(
  "no answer of the portal to $username has other patients' records or hidden ones",
  async ({ username, patient }) => {
    const clinic = openClinic({}, allAreas);
    const { store } = clinic.platform;
    const ask = await signIn(clinic, username, patient.mobilePhone);
    const read = async (path: string) => (await ask("GET", `/api/portal/${path}`)).body;
    const albums: SharedAlbum[] = await read("albums");
    // Album images have a path per album, so the albums must be read before the list of paths is
    // complete.
    const paths = [...reads, ...albums.map(({ id }) => `albums/${id}/images`)];
    const answers = JSON.stringify(await Promise.all(paths.map(read)));

    const idsFrom = (rest: string) =>
      store.all<{ id: string }>(`select id from ${rest}`, { patientId: patient.id }).map(({ id }) => id);
    // Tables are found by their definition, so a new one with an `id text primary key` and a later
    // `patientId` is covered without a change here.
    const tables = store.all<{ name: string }>(
      "select name from sqlite_schema where type = 'table' and sql like '%id text primary key%patientId%'",
    );
    /** What staff write for each other. */
    const staffTexts = store.all<{ text: string }>(
      `select text from (
         select patientId, notes as text from planSteps
         union all select patientId, body from notes
         union all select patientId, chiefComplaint from reservations where serviceId is null
       ) where patientId = ? and trim(text) <> ''`,
      patient.id,
    );
    const secret = [
      ...idsFrom("patients where id <> :patientId"),
      ...tables.flatMap(({ name }) => idsFrom(`${name} where patientId <> :patientId`)),
      ...["advice", "regimens"].flatMap((table) =>
        idsFrom(`${table} where patientId = :patientId and not shareToPatient`),
      ),
      ...idsFrom("notes where patientId = :patientId"),
      ...staffTexts.map(({ text }) => text),
    ];
    // With few or no forbidden values the next check would pass without proving anything.
    expect(secret.length).toBeGreaterThan(300);
    expect(secret.filter((id) => answers.includes(id))).toEqual([]);

    // A photo counts as shared by its own flag or through a progress image that uses it.
    const shown = idsFrom(`media where patientId = :patientId and
      (sharedToPatient or id in (select mediaId from progressImages where sharedToPatient))`);
    const files = store.all<{ id: string }>("select id from media");
    const opened = files.map(async ({ id }) => (await ask("GET", `/api/portal/media/${id}/file`)).status);
    // A hidden file answers 404 like one that doesn't exist, so the status doesn't tell that it is
    // there.
    expect(await Promise.all(opened)).toEqual(files.map(({ id }) => (shown.includes(id) ? 200 : 404)));
  },
);
