/*
 * Opens clinics that hold the demonstration's data and checks that this data is consistent,
 * complete and kept apart by clinic. Some tests read the tables directly, to find broken
 * references or impossible times; others ask the API as a member of staff or a patient and expect
 * an answer with something in it. Most open a fresh clinic at a fixed instant, so the dates
 * written in the queries fit. Two use a data folder on disk, which they close and open again to
 * see that seeding adds what is missing and leaves earlier work alone.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import type { ActivityEntry } from "../../src/data/records/administration.ts";
import type { Notification } from "../../src/data/records/alerts.ts";
import type { ClinicInvoiceRow } from "../../src/data/records/billing.ts";
import type { Reservation } from "../../src/data/records/bookings.ts";
import type { WhatsAppUsage } from "../../src/data/records/message-usage.ts";
import type { Baseline } from "../../src/data/records/patients.ts";
import type { SiteTeamMember } from "../../src/data/records/site.ts";
import { SPECIALTY_SECTIONS } from "../../src/data/tables/specialty-sections.ts";
import { allAreas } from "../all-areas.ts";
import { signIn } from "../areas/portal/patient-fixture.ts";
import { openClinic, type Person } from "../clinic-fixture.ts";
import { putPatient } from "../records-fixture.ts";
import { demoPrices } from "./billable-items.ts";
import { demoBookings } from "./bookings.ts";
import { demonstration } from "./demonstration.ts";
import { elasticColour } from "./history-sheets.ts";
import { demoPatients } from "./patients.ts";
import { clinics, seats } from "./people.ts";
import { demoPortalUsers, demoUsernameRequests } from "./portal.ts";
import { secondClinicPatients } from "./second-clinic.ts";
import { siteTeam } from "./site.ts";
import { demoPosts } from "./site-content.ts";

/**
 * `clinicId` is optional because the rows come from every table, and not each one need have that
 * column.
 */
type Row = Record<string, unknown> & { clinicId?: string };

/**
 * The default is 11:00 in Baghdad on 9 March 2025. The dates in the paths and filters below rely
 * on it.
 */
const openDemonstration = (startAt = "2025-03-09T08:00:00.000Z") => openClinic({ startAt }, allAreas);

/** Every row of every table, with the table's name. */
function allRows({ platform: { store } }: ReturnType<typeof openDemonstration>): [table: string, row: Row][] {
  // Asks the database for its tables, so a new table is checked without being listed here.
  const tables = store.all<{ name: string }>("select name from sqlite_schema where type = 'table'");
  // A table name can't be a bound parameter, so it is put into the text in quotes.
  return tables.flatMap(({ name }) =>
    store.all<Row>(`select * from "${name}"`).map((row): [string, Row] => [name, row]),
  );
}

/**
 * The columns that may lie after the clock. An instant in any other column has to be past, so a
 * new column for future times belongs here.
 */
const ahead = [
  "slotStart",
  "prevSlotStart",
  "rebookedFromSlot",
  "startsAt",
  "endsAt",
  "scheduledFor",
  "expiresAt",
];

// 21:10 UTC is 00:10 on the next day in Baghdad, and 20:50 is 23:50. Near midnight, "today" and
// "some minutes ago" can fall on different days.
test.each([
  ["in the morning", "2025-03-09T08:00:00.000Z"],
  ["just after midnight", "2025-03-09T21:10:00.000Z"],
  ["just before midnight", "2025-03-09T20:50:00.000Z"],
])("a clinic that is made %s is consistent", (_, startAt) => {
  const clinic = openDemonstration(startAt);
  const { store, clock } = clinic.platform;
  const rows = allRows(clinic);

  // Built from all rows before the loop, since a row may name one that comes in a later table.
  const clinicOf = new Map(rows.map(([, row]) => [row.id, row.clinicId]));
  for (const [table, row] of rows) {
    // Searching the row as JSON also finds ids inside nested values. The pattern takes the 36
    // characters of a UUID that begins with 7a3d: eight, a hyphen and 27 more.
    for (const [id] of JSON.stringify(row).matchAll(/7a3d[\da-f]{4}-[\d-]{27}/g)) {
      expect(clinicOf.has(id), `${table} names ${id}`).toBe(true);
      const clinicId = clinicOf.get(id);
      // Compared only where both rows belong to a clinic. The table and the id stand on both sides
      // so that a failure shows which row it was.
      if (row.clinicId && clinicId) expect([table, id, clinicId]).toEqual([table, id, row.clinicId]);
    }
    for (const [column, value] of Object.entries(row)) {
      // Anything but text that begins like an ISO instant counts as past, so a plain date passes.
      // Instants in UTC can be compared as text.
      const isPast = typeof value !== "string" || !/^\d{4}-\d\d-\d\dT/.test(value) || value <= clock.iso();
      expect(isPast || ahead.includes(column), `${table}.${column} is ${value}`).toBe(true);
    }
  }

  for (const { id } of [clinics.nakhla, clinics.dhifaf]) {
    const numbers = store.all<{ invoiceNo: number }>(
      "select invoiceNo from visits where clinicId = ? and invoiceNo is not null order by visitDate",
      id,
    );
    // Without this, a clinic with no invoices would pass the next check, as two empty lists are
    // equal.
    expect(numbers.length).toBeGreaterThan(1);
    // Each clinic counts for itself from 1, without gaps, in the order of the visits: 1, 2, 3
    // passes, while 1, 3 or 2, 1 fails.
    expect(numbers.map(({ invoiceNo }) => invoiceNo)).toEqual(numbers.map((_, index) => index + 1));
  }

  // The left joins keep bookings without a visit or a patient. Comparisons with a missing side
  // give null and report nothing, so the first and last conditions test for the visit itself: it
  // must exist exactly when the patient came, and then the patient needs a first arrival.
  const unsound = store.all(
    `select reservations.id, status from reservations
     left join visits on visits.id = arrivalVisitId left join patients on patients.id = reservations.patientId
     where (status in ('arrived', 'completed')) <> (visits.id is not null)
       or visits.patientId <> reservations.patientId or visits.visitDate <> arrivedAt
       or patients.firstArrivedAt > arrivedAt or patients.createdAt > reservations.createdAt
       or (visits.id is not null and patients.firstArrivedAt is null)`,
  );
  expect(unsound).toEqual([]);
  // Looks for a booking that starts at or after another of the same clinician but before that one
  // ends. After 45 minutes from 12:00, a start at 12:45 is fine and one at 12:30 is reported.
  // Bookings without a clinician drop out, because null equals nothing in SQL.
  const inTwoPlaces = store.all(
    `select a.id, b.id as other from reservations a join reservations b
       on a.assignedClinicianId = b.assignedClinicianId and a.id <> b.id and a.slotStart <= b.slotStart
     where a.status in ('booked', 'arrived', 'completed') and b.status in ('booked', 'arrived', 'completed')
       and unixepoch(b.slotStart) < unixepoch(a.slotStart) + 60 * a.slotMinutes`,
  );
  expect(inTwoPlaces).toEqual([]);
});

test.each([0, 1])(
  "a data folder with %i parts of the demonstration gets the others, and keeps its own data",
  async (parts) => {
    const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-earlier-"));
    try {
      // With 0 the earlier clinic has no part of the demonstration, with 1 it has just the first.
      const missing = demonstration.slice(parts);
      const areas = allAreas.filter((area) => !missing.includes(area));
      const earlier = openClinic({ dataFolder }, areas);
      const patientId = putPatient(earlier.platform);
      // A choice of the clinic's own, which seeding must not set back.
      await earlier.as("owner")("PATCH", "/api/staff/booking-mode", { mode: "instant" });
      await earlier.close();
      // The first opening adds the missing parts. The second finds them there and must not add
      // them again, which the counts would show.
      for (const start of ["next", "later"]) {
        const clinic = openClinic({ dataFolder }, allAreas);
        const patients = (await clinic.as("reception")("GET", "/api/staff/patients")).body;
        expect([start, patients.length]).toEqual([start, 1 + Object.keys(demoPatients).length]);
        expect(patients).toContainEqual(expect.objectContaining({ id: patientId }));
        expect((await clinic.as("owner")("GET", "/api/staff/booking-mode")).body.mode).toBe("instant");
        for (const [table, records] of [
          ["billableItems", demoPrices],
          ["usernameRequests", demoUsernameRequests],
          ["sitePosts", demoPosts],
        ] as const) {
          const ids = clinic.platform.store
            .all<{ id: string }>(`select id from ${table}`)
            .map(({ id }) => id);
          // The stored ids are sorted but the expected ones are not, so these records have to be
          // listed in ascending order of id.
          expect(ids.sort()).toEqual(Object.values(records).map(({ id }) => id));
        }
        await clinic.close();
      }
    } finally {
      rmSync(dataFolder, { recursive: true });
    }
  },
);

test("what a clinic has written on its site stays when its data folder gets the demonstration's texts", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "tavrin-written-"));
  try {
    // The earlier clinic has the first part only, so its owner writes before the remaining parts
    // arrive.
    const later = demonstration.slice(1);
    const earlier = openClinic(
      { dataFolder },
      allAreas.filter((area) => !later.includes(area)),
    );
    const content = "/api/staff/site-content";
    await earlier.as("owner")("PATCH", `${content}/brand`, { heroAr: "نصنا" });
    await earlier.as("owner")("PATCH", `${content}/team/${siteTeam.dentist.id}`, { titleAr: "طبيبتنا" });
    await earlier.close();
    const clinic = openClinic({ dataFolder }, allAreas);
    const ask = clinic.as("owner");
    expect((await ask("GET", `${content}/brand`)).body).toMatchObject({ heroAr: "نصنا", aboutAr: "" });
    const team: SiteTeamMember[] = (await ask("GET", `${content}/team`)).body;
    const titles = Object.fromEntries(team.map(({ id, titleAr }) => [id, titleAr]));
    expect(titles[siteTeam.dentist.id]).toBe("طبيبتنا");
    // The dentist's title was edited and stays, while the owner's was not and comes from the
    // demonstration. So an edit protects one member, not the whole team.
    expect(titles[siteTeam.owner.id]).toBe("أخصائي تعويضات الأسنان");
    await clinic.close();
  } finally {
    rmSync(dataFolder, { recursive: true });
  }
});

test("the demonstration's examinations use only fields that exist", () => {
  const sheets = openDemonstration().platform.store.all<Baseline>("select * from baselines");
  const fields = new Set(
    SPECIALTY_SECTIONS.flatMap(({ id, fields }) => fields.map(({ key }) => `${id}.${key}`)),
  );
  // The key of `elasticColour` is allowed beside those that the sections list.
  fields.add(`ortho.${elasticColour.fieldKey}`);
  const written = sheets.flatMap(({ specialty }) =>
    Object.entries(specialty ?? {}).flatMap(([instance, texts]) =>
      Object.keys(texts).map((key) => `${instance.split("::")[0]}.${key}`),
    ),
  );
  // Guards the next check, which would pass if nothing had been written.
  expect(written.length).toBeGreaterThan(20);
  expect(written.filter((field) => !fields.has(field) && !field.endsWith("._visit"))).toEqual([]);
});

test("bookings, invoices and alerts are there in every state", async () => {
  const owner = openDemonstration().as("owner");
  const bookings: Reservation[] = (await owner("GET", "/api/staff/reservations")).body;
  const states = ["arrived", "booked", "canceled", "completed", "no_show", "requested"];
  // Compares the whole set in alphabetical order, so a missing state fails and so does an
  // unexpected one.
  expect([...new Set(bookings.map(({ status }) => status))].sort()).toEqual(states);
  const today = bookings.filter(({ dayKey }) => dayKey === "2025-03-09");
  for (const clinician of [seats.owner, seats.dentist, seats.secure]) {
    const own = today.filter(({ assignedClinicianId }) => assignedClinicianId === clinician.id);
    // Each of the three needs a patient who has come and one still expected today; other states
    // may be there too.
    expect(own.map(({ status }) => status)).toEqual(expect.arrayContaining(["arrived", "booked"]));
  }
  expect(today.find(({ id }) => id === demoBookings.omarCanceled.id)?.canceledReason).toBeTruthy();

  for (const status of ["unbilled", "open", "settled", "overpaid"]) {
    const { invoices } = (await owner("GET", `/api/staff/invoices?status=${status}`)).body;
    expect([status, (invoices as ClinicInvoiceRow[]).length > 0]).toEqual([status, true]);
  }
  const { invoices } = (await owner("GET", `/api/staff/patients/${demoPatients.layth.id}/invoices`)).body;
  // `toMatchObject` wants arrays of equal length, so there are exactly these two payments, the
  // refund first, and nothing is left to pay.
  expect(invoices[0]).toMatchObject({ remainingIqd: 0, payments: [{ kind: "refund" }, { kind: "payment" }] });

  const usage: WhatsAppUsage = (await owner("GET", "/api/staff/whatsapp/usage?period=all")).body;
  expect(usage.unattributed.attempted).toBeGreaterThan(0);
  for (const { sent, delivered, read, failed } of usage.dentists) {
    // Some messages have come to a stop at each stage.
    expect([sent > delivered, delivered > read, read > 0, failed > 0]).toEqual(Array(4).fill(true));
  }

  const alerts: Notification[] = (await owner("GET", "/api/staff/notifications")).body;
  const types = ["arrived", "change", "chat", "new_booking", "note", "password"];
  expect([...new Set(alerts.map(({ type }) => type))].sort()).toEqual(types);
});

const sara = `/api/staff/patients/${demoPatients.sara.id}`;
/**
 * Paths that the owner, both clinicians and the reception can all read. The reservations are asked
 * for from 21:00 to 21:00 UTC, which is one whole day in Baghdad.
 */
const everybodys = [
  "/api/staff/staff",
  "/api/staff/patients",
  `/api/staff/patients?q=${encodeURIComponent("سارة")}`,
  "/api/staff/section-labels",
  ...["visits", "plan-steps", "teeth", "mx", "invoices", "queries", "media", "albums"].map(
    (list) => `${sara}/${list}`,
  ),
  `/api/staff/patients/${demoPatients.ibrahim.id}/annotations`,
  `/api/staff/advice?patientId=${demoPatients.sara.id}`,
  `/api/staff/regimens?patientId=${demoPatients.sara.id}`,
  `/api/staff/progress-images?patientId=${demoPatients.sara.id}`,
  `/api/staff/progress-images/preview?patientId=${demoPatients.sara.id}`,
  "/api/staff/annotations",
  "/api/staff/reservations?from=2025-03-08T21:00:00.000Z&to=2025-03-09T21:00:00.000Z",
  "/api/staff/notifications",
  "/api/staff/notifications?state=archived",
  "/api/staff/highlights",
  "/api/staff/comms",
  "/api/staff/queries",
  "/api/staff/clinic-rooms",
  "/api/staff/schedule-entries?day=2025-03-09",
  "/api/staff/inventory",
  "/api/staff/inventory/usage",
];
const activity = ["website", "settings", "team", "schedule", "billing", "patients"].map(
  (section) => `/api/staff/activity?section=${section}`,
);
/**
 * A person without an entry is not tested. The reception is asked for password requests but not
 * for invoices.
 */
const lists: Partial<Record<Person, string[]>> = {
  owner: [...everybodys, ...activity, "/api/staff/invoices", "/api/staff/password-requests"],
  dentist: everybodys,
  secure: everybodys,
  reception: [...everybodys, "/api/staff/password-requests"],
  secondOwner: ["/api/staff/patients", "/api/staff/reservations", "/api/staff/invoices"],
};

/**
 * Looks for a list with entries at any depth of objects. `{ invoices: [], total: 3 }` holds
 * nothing, as numbers and texts don't count; `{ rows: [{}] }` does.
 */
const holdsSomething = (answer: unknown): boolean =>
  Array.isArray(answer)
    ? answer.length > 0
    : typeof answer === "object" && answer !== null && Object.values(answer).some(holdsSomething);

test.each(Object.entries(lists))("%s finds something in every list", async (person, paths) => {
  const ask = openDemonstration().as(person as Person);
  for (const path of paths) {
    const { status, body } = await ask("GET", path);
    // The path is part of the comparison so that a failure names the list.
    expect([path, status, holdsSomething(body)]).toEqual([path, 200, true]);
  }
});

test.each(Object.values(demoPortalUsers))(
  "$username signs in to the portal",
  async ({ username, patient }) => {
    const ask = await signIn(openDemonstration(), username, patient.mobilePhone);
    for (const list of ["upcoming", "plan", "advice", "regimens", "queries", "notifications"]) {
      const { status, body } = await ask("GET", `/api/portal/${list}`);
      // The plan may answer with a text in `planAr`, which `holdsSomething` would not count.
      expect([list, status, Boolean(body.planAr) || holdsSomething(body)]).toEqual([list, 200, true]);
    }
  },
);

test("the activity log says who has booked in their portal, and who on the public site", async () => {
  const { body } = await openDemonstration().as("owner")("GET", "/api/staff/activity?action=booking.request");
  const booked = (body.rows as ActivityEntry[]).map(({ patient, byPatient }) => [
    patient?.fullName,
    byPatient?.fullName,
  ]);
  const { sara, omar } = demoPatients;
  // A booking from the portal names the patient twice, as the one concerned and as the one who
  // acted. One from the public site leaves the second empty.
  expect(booked).toContainEqual([sara.fullName, sara.fullName]);
  expect(booked).toContainEqual([omar.fullName, undefined]);
});

test("the two clinics see nothing of each other", async () => {
  const { as } = openDemonstration();
  const { mazin } = secondClinicPatients;
  const found = await as("secondOwner")("GET", `/api/staff/patients?q=${mazin.mobilePhone}`);
  expect(found.body.map(({ id }: { id: string }) => id)).toEqual([mazin.id]);
  // The other clinic's patient is answered with 404, as if there were none with that id.
  expect((await as("owner")("GET", `/api/staff/patients/${mazin.id}`)).status).toBe(404);
});

// These are 03:30, 11:00 and 23:30 in Baghdad. The first two are moved up to 12:30 and the last
// back to 17:30 before the offsets of today are counted.
test.each(["2025-03-09T00:30:00.000Z", "2025-03-09T08:00:00.000Z", "2025-03-09T20:30:00.000Z"])(
  "a demonstration that begins at %s has today's bookings in a clinic's hours",
  async (startAt) => {
    // Midnight in Baghdad is 21:00 UTC of the day before.
    const from = "2025-03-08T21:00:00.000Z";
    const to = "2025-03-09T21:00:00.000Z";
    const today = openDemonstration(startAt)
      .platform.store.all<Reservation>(
        "select * from reservations where slotStart >= ? and slotStart < ?",
        from,
        to,
      )
      .map(({ slotStart }) => slotStart.slice(11, 16));
    expect(today.length).toBeGreaterThan(10);
    // 10:00 to 21:00 in Baghdad
    expect(today.filter((time) => time < "07:00" || time > "18:00")).toEqual([]);
  },
);
