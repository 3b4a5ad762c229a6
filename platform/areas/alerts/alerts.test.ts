import { expect, test } from "vitest";
import type { Notification } from "../../../src/data/records/alerts.ts";
import { clinics, seats } from "../../seed/people.ts";
import { openClinic, type Person } from "../../test-clinic.ts";
import { type NewAlert, raiseAlert } from "./alerts.ts";

const path = "/api/staff/notifications";

function openWithAlerts() {
  const clinic = openClinic();
  const raise = (causedBy: Person | null, alert: Partial<NewAlert> = {}) =>
    raiseAlert(clinic.platform, clinics.nakhla.id, causedBy && seats[causedBy].id, {
      type: "arrived",
      body: "سارة علي · وصل · arrived",
      ref: "b1",
      toStaffId: seats.dentist.id,
      audience: "direct",
      ...alert,
    });
  return { ...clinic, raise };
}

test("an alert reaches its audience, but not the person who caused it", async () => {
  const { as, raise } = openWithAlerts();
  const people = ["owner", "dentist", "secure", "reception", "secondOwner"] as const;
  const cases: [Person | null, Partial<NewAlert>, string[]][] = [
    ["reception", {}, ["owner", "dentist"]],
    ["dentist", {}, ["owner"]],
    [null, { recipients: [seats.reception.id] }, ["owner", "dentist", "reception"]],
    ["reception", { audience: "all_doctors", toStaffId: seats.owner.id }, ["owner", "dentist", "secure"]],
    [null, { audience: "everyone" }, ["owner", "dentist", "secure", "reception"]],
    // People find their own messages and notes in the list, already read.
    [
      "dentist",
      { type: "note", audience: "some", recipients: [seats.reception.id] },
      ["dentist (read)", "reception"],
    ],
  ];
  for (const [index, [causedBy, alert]] of cases.entries()) raise(causedBy, { ...alert, ref: String(index) });
  const seen: string[][] = cases.map(() => []);
  for (const person of people) {
    for (const { ref, readAt } of (await as(person)("GET", path)).body as Notification[]) {
      seen[Number(ref)]?.push(readAt ? `${person} (read)` : person);
    }
  }
  expect(seen).toEqual(cases.map(([, , expected]) => expected));
});

test("'read' and 'pinned' count for one person, 'done' for everybody", async () => {
  const { as, raise } = openWithAlerts();
  raise(null);
  const [dentist, owner] = [as("dentist"), as("owner")];
  const first = async (ask: typeof dentist) => (await ask("GET", path)).body[0] as Notification;
  const { id } = await first(dentist);

  const { readAt } = (await dentist("PATCH", `${path}/${id}`)).body;
  expect(readAt).toEqual(expect.any(String));
  expect((await dentist("PATCH", `${path}/${id}`)).body.readAt).toBe(readAt);
  await dentist("PATCH", `${path}/${id}`, { pinned: true });
  await owner("PATCH", `${path}/${id}`, { done: true });
  expect(await first(dentist)).toMatchObject({ readAt, pinned: true, doneBy: seats.owner.id });
  expect(await first(owner)).toMatchObject({ readAt: null, pinned: false, doneBy: seats.owner.id });
  await dentist("PATCH", `${path}/${id}`, { done: false });
  expect(await first(owner)).toMatchObject({ doneAt: null, doneBy: null });

  expect((await dentist("PATCH", `${path}/${id}`, { done: "yes" })).status).toBe(400);
  for (const person of ["reception", "secondOwner"] as const) {
    expect((await as(person)("PATCH", `${path}/${id}`)).status).toBe(404);
    expect((await as(person)("POST", `${path}/${id}/clear`)).status).toBe(404);
  }
});

test("the person responsible for an alert clears it for everybody, others only for themselves", async () => {
  const { as, raise } = openWithAlerts();
  raise(null);
  const [dentist, owner] = [as("dentist"), as("owner")];
  const { id } = (await dentist("GET", path)).body[0];
  const archived = async (ask: typeof dentist) =>
    (await ask("GET", `${path}?state=archived`)).body.items.map((alert: Notification) => alert.archiveReason);

  expect((await owner("POST", `${path}/${id}/clear`)).body).toMatchObject({ id, archiveReason: "dismissed" });
  expect((await owner("GET", path)).body).toEqual([]);
  expect(await archived(owner)).toEqual(["dismissed"]);
  expect((await dentist("GET", path)).body).toHaveLength(1);
  expect(await archived(dentist)).toEqual([]);

  for (const _ of [1, 2]) {
    expect((await dentist("POST", `${path}/${id}/clear`)).body).toMatchObject({ archiveReason: "closed" });
  }
  expect((await dentist("GET", path)).body).toEqual([]);
  expect(await archived(dentist)).toEqual(["closed"]);
  expect(await archived(owner)).toEqual(["closed"]);
});

test("the list has the newest 200 alerts; older ones follow with a cursor that the device made", async () => {
  const { as, platform, raise } = openWithAlerts();
  // All at the same moment, as may happen in a busy second.
  platform.store.transaction(() => {
    for (let count = 0; count < 260; count++) raise(null, { ref: String(count) });
    platform.store.run("update alerts set createdAt = '2025-03-09T08:00:00.000Z'");
  });
  const dentist = as("dentist");
  const newest = (await dentist("GET", path)).body as Notification[];
  expect(newest).toHaveLength(200);

  const last = newest.at(-1) as Notification;
  const refs = newest.map(({ ref }) => ref);
  let cursor: string | null = Buffer.from(`${last.createdAt}|${last.id}`).toString("base64url");
  while (cursor) {
    const page: { items: Notification[]; nextCursor: string | null } = (
      await dentist("GET", `${path}?cursor=${cursor}`)
    ).body;
    refs.push(...page.items.map(({ ref }) => ref));
    cursor = page.nextCursor;
  }
  expect(refs).toHaveLength(260);
  expect(new Set(refs).size).toBe(260);
  expect((await dentist("GET", `${path}?cursor=`)).body.items[0]).toEqual(newest[0]);
  expect((await dentist("GET", `${path}?cursor=nonsense`)).status).toBe(400);
});
