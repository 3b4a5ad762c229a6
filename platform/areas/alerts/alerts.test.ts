/*
 * Raises alerts directly with `raiseAlert`, then reads, marks and clears them over HTTP as
 * different people, to check who sees what. Each test opens its own clinic, so lists hold only the
 * alerts that the test raised. The `ref` of an alert serves as its label, by which a test finds it
 * again in somebody's list.
 */
import { expect, test } from "vitest";
import type { Notification } from "../../../src/data/records/alerts.ts";
import { openClinic, type Person } from "../../clinic-fixture.ts";
import { clinics, seats } from "../../seed/people.ts";
import { type NewAlert, raiseAlert } from "./alerts.ts";

const path = "/api/staff/notifications";

function openWithAlerts() {
  const clinic = openClinic();
  // By default a direct alert to the dentist; a test names only what differs. A `causedBy` of null
  // stays null, which means that nobody on the staff caused it.
  const raise = (causedBy: Person | null, alert: Partial<NewAlert> = {}) =>
    raiseAlert(clinic.platform, clinics.nakhla.id, causedBy && seats[causedBy].id, {
      type: "arrived",
      body: "سارة علي · وصل",
      ref: "b1",
      toStaffId: seats.dentist.id,
      audience: "direct",
      ...alert,
    });
  return { ...clinic, raise };
}

test("an alert reaches its audience, but not the person who caused it", async () => {
  const { as, raise } = openWithAlerts();
  // The order counts: names are collected in it, so the expected lists below have to follow it.
  // `secondOwner` belongs to another clinic and appears in none of them.
  const people = ["owner", "dentist", "secure", "reception", "secondOwner"] as const;
  // Each case: who caused it, the alert, who should see it. In the first, the dentist is the
  // addressee and the owner sees direct alerts anyway, while the reception caused it and is left
  // out.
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
  const { as, operatorAs, raise } = openWithAlerts();
  raise(null);
  const [dentist, owner] = [as("dentist"), as("owner")];
  const first = async (ask: typeof dentist) => (await ask("GET", path)).body[0] as Notification;
  const { id } = await first(dentist);

  await operatorAs("dentist")("PATCH", `${path}/${id}`);
  expect(await first(dentist)).toMatchObject({ readAt: null });

  const { readAt } = (await dentist("PATCH", `${path}/${id}`)).body;
  expect(readAt).toEqual(expect.any(String));
  // Reading again keeps the first time.
  expect((await dentist("PATCH", `${path}/${id}`)).body.readAt).toBe(readAt);
  await dentist("PATCH", `${path}/${id}`, { pinned: true });
  await owner("PATCH", `${path}/${id}`, { done: true });
  expect(await first(dentist)).toMatchObject({ readAt, pinned: true, doneBy: seats.owner.id });
  // Setting `done` is not reading: the owner's own `readAt` stays null.
  expect(await first(owner)).toMatchObject({ readAt: null, pinned: false, doneBy: seats.owner.id });
  // Whoever sees the alert may undo `done`, also when a colleague set it.
  await dentist("PATCH", `${path}/${id}`, { done: false });
  expect(await first(owner)).toMatchObject({ doneAt: null, doneBy: null });

  expect((await dentist("PATCH", `${path}/${id}`, { done: "yes" })).status).toBe(400);
  // The reception is not in this alert's audience and `secondOwner` is in another clinic; both get
  // 404, as if the alert didn't exist.
  for (const person of ["reception", "secondOwner"] as const) {
    expect((await as(person)("PATCH", `${path}/${id}`)).status).toBe(404);
    expect((await as(person)("POST", `${path}/${id}/clear`)).status).toBe(404);
  }
});

test("clearing an alert takes it from others only when it was for that one person", async () => {
  const { as, raise } = openWithAlerts();
  const { dentist, owner, reception } = seats;
  const atOnce = { type: "change" as const, toStaffId: dentist.id };
  // The last column is the reason the clearer finds in the archive. The first two cases share one
  // alert: the dentist is its only addressee, so clearing closes it, while the owner merely looks
  // on and dismisses it for himself.
  const cases: [Partial<NewAlert>, Person | null, clearer: Person, other: Person, "closed" | "dismissed"][] =
    [
      [{}, null, "dentist", "owner", "closed"],
      [{}, null, "owner", "dentist", "dismissed"],
      // The patient moved the booking, so the desk has to read it as well.
      [{ ...atOnce, recipients: [reception.id] }, null, "dentist", "reception", "dismissed"],
      // The booking went from one dentist to another.
      [{ ...atOnce, recipients: [seats.secure.id] }, "reception", "dentist", "secure", "dismissed"],
      [{ audience: "all_doctors", toStaffId: owner.id }, "reception", "owner", "dentist", "dismissed"],
      [
        { type: "new_booking", audience: "everyone", toStaffId: owner.id },
        null,
        "owner",
        "reception",
        "dismissed",
      ],
      [{ type: "chat", audience: "everyone" }, "dentist", "dentist", "reception", "dismissed"],
      [
        { type: "note", audience: "some", recipients: [reception.id] },
        "dentist",
        "dentist",
        "reception",
        "dismissed",
      ],
    ];
  for (const [index, [alert, causedBy, clearer, other, reason]] of cases.entries()) {
    const ref = `case ${index}`;
    raise(causedBy, { ...alert, ref });
    const find = async (person: Person, query = "") => {
      const { body } = await as(person)("GET", path + query);
      // The plain list is an array, the archive an object with `items`.
      return (body.items ?? body).find((one: Notification) => one.ref === ref) as Notification | undefined;
    };
    const id = (await find(clearer))?.id;
    // Clearing twice must change nothing: the second call finds the alert archived and returns it
    // with the same reason.
    for (const _ of ["first", "again"]) {
      const { body } = await as(clearer)("POST", `${path}/${id}/clear`);
      expect([ref, body.archiveReason]).toEqual([ref, reason]);
    }
    expect([ref, await find(clearer)]).toEqual([ref, undefined]);
    expect((await find(clearer, "?state=archived"))?.archiveReason).toBe(reason);
    expect([ref, (await find(other)) !== undefined]).toEqual([ref, reason === "dismissed"]);
    // A closed alert moves to the other person's archive too. A dismissed one stays in their list,
    // so their archive doesn't have it.
    expect((await find(other, "?state=archived"))?.archiveReason).toBe(
      reason === "closed" ? "closed" : undefined,
    );
  }
});

test("the list has the newest 200 alerts; older ones follow with a cursor that the device made", async () => {
  const { as, platform, raise } = openWithAlerts();
  // All at the same moment, as may happen in a busy second.
  platform.store.transaction(() => {
    for (let count = 0; count < 260; count++) raise(null, { ref: String(count) });
    // With equal times only the random ids decide the order. A cursor made of the time alone would
    // skip or repeat alerts here.
    platform.store.run("update alerts set createdAt = '2025-03-09T08:00:00.000Z'");
  });
  const dentist = as("dentist");
  const newest = (await dentist("GET", path)).body as Notification[];
  expect(newest).toHaveLength(200);

  const last = newest.at(-1) as Notification;
  const refs = newest.map(({ ref }) => ref);
  // Has to match the server's own cursor: time, `|`, id, in base64url.
  const cursorOf = ({ createdAt, id }: Notification) =>
    Buffer.from(`${createdAt}|${id}`).toString("base64url");
  let cursor: string | null = cursorOf(last);
  // The 60 alerts left come as pages of 50 and 10; then `nextCursor` is null and the loop ends.
  while (cursor) {
    const page: { items: Notification[]; nextCursor: string | null } = (
      await dentist("GET", `${path}?cursor=${cursor}`)
    ).body;
    refs.push(...page.items.map(({ ref }) => ref));
    cursor = page.nextCursor;
  }
  expect(refs).toHaveLength(260);
  // 260 refs, all different: none was lost between the pages and none came twice.
  expect(new Set(refs).size).toBe(260);
  // An empty cursor still asks for pages, starting from the newest alert.
  expect((await dentist("GET", `${path}?cursor=`)).body.items[0]).toEqual(newest[0]);
  // Decoded, this has no `|` and so no id.
  expect((await dentist("GET", `${path}?cursor=nonsense`)).status).toBe(400);

  // The last alert of the next page, the 250th of 260, which the plain list doesn't reach.
  const oldest = (await dentist("GET", `${path}?cursor=${cursorOf(last)}`)).body.items.at(-1);
  await dentist("PATCH", `${path}/${oldest.id}`, { pinned: true });
  // Once pinned, it follows the newest 200 as number 201. The owner's list stays at 200, because
  // the pin is the dentist's alone.
  expect((await dentist("GET", path)).body).toEqual([...newest, { ...oldest, pinned: true }]);
  expect((await as("owner")("GET", path)).body).toHaveLength(200);
});
