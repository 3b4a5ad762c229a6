/*
 * Holds the activity log to its promises in three steps. First the table of journaled routes is
 * compared with the routes that the areas really register, in both directions. Then the query of
 * each record in that table is given to the database to explain, which shows missing columns and
 * full scans without needing data. Last, a table of scenarios sends real requests to a fresh
 * clinic and compares the whole log with the expected entries, so an entry too many fails as much
 * as a missing one.
 */
import { expect, test } from "vitest";
import type { ActivityEntry } from "../../../src/data/records/administration.ts";
import { FIELD_WORDS } from "../../../src/data/tables/activity-words.ts";
import { allAreas } from "../../all-areas.ts";
import { openClinic, type Person } from "../../clinic-fixture.ts";
import { putBooking, putPatient, putPhoto, putService, putVisit } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";
import { sqlOf } from "./journaled-records.ts";
import { journaledRoutes } from "./journaled-routes.ts";

test("the activity log knows what to tell of every route by which staff can write", () => {
  const routes = new Set<string>();
  // Wraps each area so that its own routes are registered first and then read back from the app.
  // The set keeps a route once, however often it is met. Reading routes and those outside
  // /api/staff/ are left out, as this table doesn't cover them.
  const noted = allAreas.map((area) => ({
    ...area,
    routes: (...[app, platform]: Parameters<NonNullable<typeof area.routes>>) => {
      area.routes?.(app, platform);
      for (const { method, path } of app.routes) {
        if (method !== "GET" && path.startsWith("/api/staff/")) routes.add(`${method} ${path}`);
      }
    },
  }));
  // Opening the clinic runs the wrappers and so fills the set. It has to come before the
  // comparison: with an empty set every known row would count as withoutRoute.
  openClinic({}, noted);
  const known = Object.keys(journaledRoutes);
  // Both lists are compared at once, so a renamed route shows up in one failure: its new path in
  // withoutRow, its old one in withoutRoute.
  expect(
    {
      withoutRow: [...routes].filter((route) => !known.includes(route)),
      withoutRoute: known.filter((route) => !routes.has(route)),
    },
    "journaled-routes.ts needs a row for each of these routes. Its first lines say what may stand there.",
  ).toEqual({ withoutRow: [], withoutRoute: [] });
});

test("every record can be read by an index, and every value that the log tells of it has a label", () => {
  const { store } = openClinic().platform;
  for (const record of Object.values(journaledRoutes)) {
    // These rows name no record, so there is no query to try.
    if (!record || record === "own") continue;
    const { entityType, idColumn = "id", names = [], tells = {} } = record;
    const sql = sqlOf(record);
    // Everything the log will pick from the row: its id, its names and the told values. The square
    // brackets make each a strict identifier. In double quotes SQLite could take an unknown column
    // for a plain string, and a misspelt one would pass.
    const read = [idColumn, ...names, ...Object.values(tells)].map((column) => `[${column}]`);
    store.all(`explain select ${read} from (${sql})`);
    // SQLite describes a read through an index as SEARCH and a walk through the rows as SCAN. The
    // pattern catches each SCAN except of tables that begin with "site" and of bracketed
    // subqueries: "SCAN media" fails, "SCAN siteTeam" passes.
    const plan = store.all<{ detail: string }>(`explain query plan ${sql}`);
    // Of the website's records there are few.
    expect(plan.filter(({ detail }) => /^SCAN (?!site|\()/.test(detail))).toEqual([]);
    // Labels are kept by kind and field, such as "patient.mobile_phone". A record that tells no
    // values gives an empty list, which passes.
    const told = Object.keys(tells).map((field) => `${entityType}.${field}`);
    expect(Object.keys(FIELD_WORDS)).toEqual(expect.arrayContaining(told));
  }
});

/**
 * Some changes are told once a day for each person, so a scenario needs a way to begin a new day.
 */
const NEXT_DAY = "the next day";
/** `:patient` and so on stand for the ids of the test's records, `:made` for that of the last new one. */
type Sent = typeof NEXT_DAY | [request: `${Person} ${string}`, body?: object];

/** What the log has then, oldest first. All that isn't told is null. */
type Entry = Pick<ActivityEntry, "action"> & Partial<Pick<ActivityEntry, "changes" | "ref">>;

const change = (action: string, field: string, before: unknown, after: unknown): Entry => ({
  action,
  changes: { [field]: { before, after } },
});
const plain = (...actions: string[]): Entry[] => actions.map((action) => ({ action }));

/**
 * In the row about teeth, five requests on the first day make two entries: the dentist's first
 * covers their later ones, also the deletion, and the owner has one of their own. The dentist's
 * request on the next day makes the third.
 */
const problem = { status: "problem" };
/**
 * Sent twice. The second time the row is the same before and after, so nothing is told.
 */
const phone = { mobilePhone: "07809999999" };
/**
 * With 10 in stock and 12 reported, the report is told as ×12 and its confirmation as ×10, which
 * is what could be deducted. A dismissed report deducts nothing, so its entry falls back to the 3
 * that were reported.
 */
const gloves = { name: "Gloves", nameAr: "قفازات", quantity: 10 };
/**
 * The body for the price list, where the unit price is told: 500 to 750. Its clientRef is added in
 * one row to send the same creation twice and get one entry.
 */
const glove = { ...gloves, kind: "material", unitPriceIqd: 500 };
const startsAt = "2025-03-09T09:00:00.000Z";
const note = { body: "Comes late", visibility: "shared" };
/**
 * Sent twice after a shared note: neither the first request nor the repeated one may leave a trace
 * in the log.
 */
const secret = { ...note, visibility: "private", clientRef: "once" };

// Each row has a title, the requests in their order, and the entries they must leave. Requests
// that leave none are there on purpose. On the invoice, for example, the second line is made
// without a price, so setting its cost to 200 adds no entry. Lowering it to 20 does, as "200,000
// IQD · Crown" to "20,000 IQD · Crown". The new name on the next day gives only
// charge.lines_change.
test.each<[what: string, sent: Sent[], told: Entry[]]>([
  [
    "a deleted X-ray, once",
    [["dentist DELETE media/:xray"], ["dentist DELETE media/:xray"], ["dentist DELETE media/:photo"]],
    [{ action: "patient.xray_delete", ref: "Upper jaw" }, { action: "patient.photo_delete" }],
  ],
  [
    "a patient's new phone number, and not the same one again",
    [
      ["reception PATCH patients/:patient", phone],
      ["reception PATCH patients/:patient", phone],
    ],
    [change("patient.edit", "mobile_phone", "07701234567", phone.mobilePhone)],
  ],
  [
    "a raised discount cap, and no refused one",
    [
      ["reception PUT billing-settings", { discountCapPct: 90 }],
      ["owner PUT billing-settings", { discountCapPct: 50 }],
    ],
    [change("workspace.discount_cap", "discount_cap", 10, 50)],
  ],
  [
    "an item of the price list, from its first price to its end",
    [
      ["owner POST billable-items", { ...glove, clientRef: "once" }],
      ["owner POST billable-items", { ...glove, clientRef: "once" }],
      ["owner PATCH billable-items/:made", { unitPriceIqd: 750 }],
      ["owner DELETE billable-items/:made"],
    ],
    [
      { action: "price_list.create" },
      change("price_list.edit", "price_iqd", 500, 750),
      { action: "price_list.delete" },
    ].map((entry) => ({ ...entry, ref: "قفازات · Gloves" })),
  ],
  [
    "stock that was counted anew and used",
    [
      ["reception POST inventory", gloves],
      ["reception PATCH inventory/:made", { quantity: 8 }],
      ["dentist POST inventory/usage", { itemId: ":made", units: 2 }],
      ["reception PATCH inventory/usage/:made", { action: "confirm" }],
    ],
    [
      { action: "stock.create", ref: "قفازات · Gloves" },
      { ...change("stock.edit", "quantity", 10, 8), ref: "قفازات · Gloves" },
      { action: "stock.use_report", ref: "قفازات · Gloves · ×2" },
      { action: "stock.use_confirm", ref: "قفازات · Gloves · ×2" },
    ],
  ],
  [
    "what was really taken out of the stock: all that was left, and nothing of a device",
    [
      ["reception POST inventory", gloves],
      ["dentist POST inventory/usage", { itemId: ":made", units: 12 }],
      ["reception PATCH inventory/usage/:made", { action: "confirm" }],
      ["dentist POST inventory/usage", { itemId: ":first", units: 3 }],
      ["reception PATCH inventory/usage/:made", { action: "dismiss" }],
      ["reception POST inventory", { name: "Lamp", quantity: 1, kind: "device" }],
      ["dentist POST inventory/usage", { itemId: ":made", units: 1 }],
      ["reception PATCH inventory/usage/:made", { action: "confirm" }],
    ],
    [
      { action: "stock.create", ref: "قفازات · Gloves" },
      { action: "stock.use_report", ref: "قفازات · Gloves · ×12" },
      { action: "stock.use_confirm", ref: "قفازات · Gloves · ×10" },
      { action: "stock.use_report", ref: "قفازات · Gloves · ×3" },
      { action: "stock.use_dismiss", ref: "قفازات · Gloves · ×3" },
      { action: "stock.create", ref: "Lamp" },
      { action: "stock.use_report", ref: "Lamp · ×1" },
      { action: "stock.use_note", ref: "Lamp · ×1" },
    ],
  ],
  [
    "the room, the assistant or the device that was reserved, also once it is deleted",
    [
      ["reception POST clinic-rooms", { name: "Room 1", nameAr: "غرفة ١" }],
      [
        "dentist POST schedule-entries",
        { kind: "room", roomId: ":first", staffId: seats.owner.id, startsAt },
      ],
      ["reception DELETE clinic-rooms/:first"],
      ["dentist DELETE schedule-entries/:made"],
      ["dentist POST schedule-entries", { kind: "assistant", staffId: seats.reception.id, startsAt }],
      ["dentist POST schedule-entries", { kind: "assistant", subject: "Hiba", startsAt }],
      ["dentist PATCH schedule-entries/:made", { subject: "Noor" }],
      ["reception POST inventory", { ...gloves, kind: "device" }],
      ["dentist POST schedule-entries", { kind: "equipment", itemId: ":made", startsAt }],
    ],
    [
      { action: "room.create", ref: "غرفة ١ · Room 1" },
      { action: "room.day_add", ref: "غرفة ١ · Room 1" },
      { action: "room.delete", ref: "غرفة ١ · Room 1" },
      { action: "room.day_remove", ref: "غرفة ١ · Room 1" },
      { action: "room.day_add", ref: `${seats.reception.fullNameAr} · ${seats.reception.fullName}` },
      { action: "room.day_add", ref: "Hiba" },
      { action: "room.day_edit", ref: "Noor" },
      { action: "stock.create", ref: "قفازات · Gloves" },
      { action: "room.day_add", ref: "قفازات · Gloves" },
    ],
  ],
  [
    "items that change their places once, and not of each",
    [
      ["owner POST billable-items", glove],
      ["owner POST billable-items", { ...glove, name: "Mask" }],
      NEXT_DAY,
      ["owner PATCH billable-items/:made", { sortOrder: 1 }],
      ["owner PATCH billable-items/:first", { sortOrder: 2 }],
      ["owner PATCH site-content/services/:service", { sortOrder: 2 }],
    ],
    [
      { action: "price_list.create", ref: "قفازات · Gloves" },
      { action: "price_list.create", ref: "قفازات · Mask" },
      ...plain("price_list.edit", "site.order_change"),
    ],
  ],
  [
    "a request whose patient stands at the desk as an arrival, which is taken back",
    [["reception POST reservations/:request/arrive"], ["reception POST reservations/:request/unarrive"]],
    plain("reservation.arrive", "undo.reservation.arrive").map((entry) => ({ ...entry, ref: "BK-1" })),
  ],
  [
    "a visit that is finished, which is taken back",
    [
      ["reception POST reservations/:request/arrive"],
      ["dentist PATCH reservations/:request", { status: "completed" }],
      ["dentist PATCH reservations/:request", { status: "arrived" }],
    ],
    plain("reservation.arrive", "reservation.complete", "undo.reservation.complete").map((entry) => ({
      ...entry,
      ref: "BK-1",
    })),
  ],
  [
    "a caption that is stored with every letter under the name from before",
    [
      ["dentist PATCH media/:xray", { caption: "L" }],
      ["dentist PATCH media/:xray", { caption: "Lower jaw" }],
    ],
    [{ action: "patient.file_edit", ref: "Upper jaw" }],
  ],
  [
    "a medicine that is stopped",
    [
      ["dentist POST regimens", { patientId: ":patient", drugName: "Ibuprofen" }],
      ["dentist PATCH regimens/:made", { status: "stopped" }],
    ],
    [{ action: "patient.drug_add" }, change("patient.drug_edit", "drug_status", "active", "stopped")].map(
      (entry) => ({ ...entry, ref: "Ibuprofen" }),
    ),
  ],
  [
    "a new role",
    [[`owner PATCH seats/${seats.dentist.id}`, { action: "reassign", role: "receptionist" }]],
    [
      {
        ...change("staff.role_change", "role", "clinician", "receptionist"),
        ref: `${seats.dentist.fullNameAr} · ${seats.dentist.fullName}`,
      },
    ],
  ],
  [
    "a changed right, once",
    [
      ["owner POST content-admins", { staffId: seats.dentist.id, on: true }],
      ["owner POST content-admins", { staffId: seats.dentist.id, on: true }],
    ],
    plain("staff.content_admin_set"),
  ],
  [
    "a note to colleagues, and no private one",
    [
      ["dentist POST patients/:patient/annotations", { ...note, visibility: "private" }],
      ["dentist PATCH annotations/:made", { body: "Comes very late" }],
      ["dentist DELETE annotations/:made"],
      ["dentist POST patients/:patient/annotations", note],
      ["dentist PATCH annotations/:made", { body: "Comes very late" }],
      ["dentist PATCH annotations/:made", { visibility: "private" }],
      ["dentist PATCH annotations/:made", { visibility: "pinned" }],
      ["dentist DELETE annotations/:made"],
    ],
    plain("patient.note_create", "patient.note_hide", "patient.note_create", "patient.note_delete"),
  ],
  [
    "no private note that follows one to colleagues, however often it is sent",
    [
      ["dentist POST patients/:patient/annotations", note],
      ["dentist POST patients/:patient/annotations", secret],
      ["dentist POST patients/:patient/annotations", secret],
    ],
    plain("patient.note_create"),
  ],
  [
    "access to the patient's app, given and taken",
    [
      ["reception POST patients/:patient/portal"],
      ["reception POST patients/:patient/portal"],
      ["reception PATCH patients/:patient/portal", { status: "suspended" }],
      ["reception POST patients/:patient/portal/reset"],
    ],
    plain("patient.app_open", "patient.app_suspend", "patient.app_renew"),
  ],
  [
    "teeth once a day for each dentist",
    [
      ["dentist PUT patients/:patient/teeth/11", problem],
      ["dentist PUT patients/:patient/teeth/12", problem],
      ["owner PUT patients/:patient/teeth/12", problem],
      ["owner PUT patients/:patient/teeth/13", problem],
      ["dentist DELETE patients/:patient/teeth/13"],
      NEXT_DAY,
      ["dentist PUT patients/:patient/teeth/14", problem],
    ],
    plain("patient.teeth_change", "patient.teeth_change", "patient.teeth_change"),
  ],
  [
    "the lines of an invoice once a day, and every changed price",
    [
      ["reception POST visits/:visit/mx", { kind: "procedure", name: "Filling", cost: 50 }],
      ["reception POST visits/:visit/mx", { kind: "procedure" }],
      ["reception PATCH mx/:made", { name: "Crown", cost: 200 }],
      ["reception PATCH mx/:made", { cost: 20 }],
      NEXT_DAY,
      ["reception PATCH mx/:made", { name: "Crown 11" }],
    ],
    [
      { action: "charge.create", ref: "1" },
      { ...change("charge.edit", "line", "200,000 IQD · Crown", "20,000 IQD · Crown"), ref: "1" },
      { action: "charge.lines_change" },
    ],
  ],
  [
    "an examination, and a history text only once it is replaced",
    [
      ["dentist PATCH patients/:patient/baseline", { chiefComplaint: "Pain" }],
      ["dentist PATCH patients/:patient/baseline", { specialty: { occlusion: { overjet: "3 mm" } } }],
      ["dentist PATCH patients/:patient/baseline", { chiefComplaint: "Swelling" }],
    ],
    [
      { action: "patient.examination_change" },
      change("patient.history_change", "chief_complaint", "Pain", "Swelling"),
    ],
  ],
])("the log tells of %s", async (_what, sent, told) => {
  const { platform, as } = openClinic();
  const patient = putPatient(platform);
  // The keys are the names that requests use after a colon. The two photos differ in lane, which
  // decides whether a deletion is told as a photo's or an X-ray's. Only the X-ray has a caption,
  // and so a ref.
  const ids: Record<string, string> = {
    patient,
    visit: putVisit(platform, patient),
    service: putService(platform),
    photo: putPhoto(platform, patient),
    request: putBooking(platform, { status: "requested", patientId: patient, bookingRef: "BK-1" }),
    xray: putPhoto(platform, patient, { lane: "diagnostic", caption: "Upper jaw" }),
  };
  // Here `name` is the whole match with its colon and `id` the word after it. Unknown words stay
  // as they are, which matters because bodies pass through here as JSON: in `"on":true` the part
  // ":true" matches too and must survive. Times such as 09:00 don't match, as digits follow the
  // colon.
  const withIds = (text: string) => text.replace(/:([a-z]+)/g, (name, id) => ids[id] ?? name);
  for (const each of sent) {
    if (each === NEXT_DAY) {
      platform.clock.advance(24 * 60 * 60_000);
      continue;
    }
    const [request, body] = each;
    const [person = "", method = "", path = ""] = withIds(request).split(" ");
    // Sent one at a time, since later requests need the ids and the state that earlier ones left.
    // The status isn't checked: some rows contain refused requests, such as reception's discount
    // cap of 90, and what counts is that the log has nothing of them.
    const answer = await as(person as Person)(
      method,
      `/api/staff/${path}`,
      body && JSON.parse(withIds(JSON.stringify(body))),
    );
    if (method === "POST") {
      // `made` moves on with each POST that answers with an id and otherwise keeps the last one.
      // `first` is set once. So in the stock row, after a usage was posted, ":made" is that usage
      // while ":first" is still the gloves.
      ids.made = answer.body.id ?? ids.made;
      ids.first ??= answer.body.id;
    }
  }
  const log: ActivityEntry[] = (await as("owner")("GET", "/api/staff/activity")).body.rows;
  // The log comes newest first and the rows are written oldest first, hence the reversal. What an
  // entry leaves out must be null in the log: an action from `plain` also asserts that no values
  // and no ref are told.
  expect(log.reverse().map(({ action, changes, ref }) => ({ action, changes, ref }))).toEqual(
    told.map((entry) => ({ changes: null, ref: null, ...entry })),
  );
});
