/*
 * Sends requests through a clinic opened by `openClinic`, and checks what a route's transaction
 * keeps or undoes and what a repeated `clientRef` brings back. The extra area `boxes` has handlers
 * that refuse or break after they have written, so a rollback shows as a row missing from the
 * list. Creations and changes are remembered in the table `clientRefs`, but actions only in memory
 * and for a limited time, so the extra area `actions` tests those with a clock moved by hand.
 */
import { expect, test, vi } from "vitest";
import { allAreas } from "../all-areas.ts";
import { desk, staffRoutes } from "../areas/staff/staff-access.ts";
import { openClinic } from "../clinic-fixture.ts";
import { putPatient } from "../records-fixture.ts";
import type { Area } from "./platform.ts";
import { Refusal } from "./refusal.ts";
import { routesFor } from "./route.ts";

/** An area for these tests: boxes with unique labels. */
const boxes: Area = {
  name: "boxes",
  tables: "create table if not exists boxes (id text primary key, clinicId text, label text)",
  routes(app, platform) {
    const { store } = platform;
    const staff = staffRoutes(app, platform);
    const read = (id: string) => store.get("select id, label from boxes where id = ?", id) ?? null;
    staff.get("/api/staff/boxes", () => store.all("select label from boxes"));
    staff.create("/api/staff/boxes", {
      kind: "box",
      may: desk,
      async prepare({ body }) {
        if (body.label === "nothing") throw new Refusal(400, "no_label");
      },
      make: ({ who, body }) => {
        const label = String(body.label);
        // Looked up before the insert, or the new row would find itself. Both errors below are
        // thrown after the insert, so the row exists by then and only the rollback can take it
        // away.
        const isTaken = store.get("select 1 from boxes where label = ?", label);
        const id = crypto.randomUUID();
        store.run("insert into boxes values (?, ?, ?)", id, who.clinicId, label);
        if (isTaken) throw new Refusal(409, "label_taken", { label });
        if (label === "fragile") throw new Error("it broke");
        return id;
      },
      read: (_call, id) => read(id),
    });
    staff.patch("/api/staff/boxes/:id", ({ path, body }) => {
      store.run("update boxes set label = ? where id = ?", String(body.label), path.id);
      return read(path.id);
    });
    staff.post("/api/staff/boxes/guess", ({ who }) => {
      store.run("insert into boxes values (?, ?, 'counted')", crypto.randomUUID(), who.clinicId);
      return new Refusal(429, "too_many", { retryAfter: 60 }).answer();
    });
    staff.post("/api/staff/echo", ({ body }) => body);
  },
};

const openBoxes = () => openClinic({}, [...allAreas, boxes]);

test("a failed request changes nothing, whatever made it fail", async () => {
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  const reception = openBoxes().as("reception");
  await reception("POST", "/api/staff/boxes", { label: "gloves" });

  // `createOnce` remembers `r1` only after `make` has returned an id, and in the same transaction.
  // The 409 therefore leaves neither a second row nor the reference.
  const refused = await reception("POST", "/api/staff/boxes", { label: "gloves", clientRef: "r1" });
  expect(refused).toMatchObject({ status: 409, body: { error: "label_taken", label: "gloves" } });
  const broken = await reception("POST", "/api/staff/boxes", { label: "fragile" });
  expect(broken).toMatchObject({ status: 500, body: { error: "internal" } });
  expect(log).toHaveBeenCalledWith(expect.objectContaining({ message: "it broke" }));

  expect((await reception("GET", "/api/staff/boxes")).body).toEqual([{ label: "gloves" }]);
  // The refused request has not used up its `clientRef`.
  const later = await reception("POST", "/api/staff/boxes", { label: "masks", clientRef: "r1" });
  expect(later).toMatchObject({ status: 200, body: { label: "masks" } });
});

test("a refusal that is returned instead of thrown keeps its writes, such as a count of tries", async () => {
  const reception = openBoxes().as("reception");
  const refused = await reception("POST", "/api/staff/boxes/guess");
  expect([refused.status, refused.headers.get("retry-after")]).toEqual([429, "60"]);
  expect((await reception("GET", "/api/staff/boxes")).body).toEqual([{ label: "counted" }]);
});

test("a creation sent again returns the first record as it is now, before any rule is checked", async () => {
  const clinic = openBoxes();
  const reception = clinic.as("reception");
  const sent = { label: "gloves", clientRef: "r1" };
  const first = await reception("POST", "/api/staff/boxes", sent);
  await reception("PATCH", `/api/staff/boxes/${first.body.id}`, { label: "large gloves" });
  // The first box was renamed, so `gloves` is free and this makes a second box. From here on
  // `make` would answer 409 to that label, so the 200 below shows that it wasn't run.
  await reception("POST", "/api/staff/boxes", { label: "gloves" });

  const again = await reception("POST", "/api/staff/boxes", sent);
  expect(again).toMatchObject({ status: 200, body: { id: first.body.id, label: "large gloves" } });
  // The reference decides, not the fields: `r1` leads to the first box, though `prepare` would
  // answer 400 to this label.
  expect(await reception("POST", "/api/staff/boxes", { ...sent, label: "nothing" })).toEqual(again);
  expect((await reception("GET", "/api/staff/boxes")).body).toHaveLength(2);

  // Repeating a request gives no rights, and each clinic has references of its own.
  expect((await clinic.as("dentist")("POST", "/api/staff/boxes", sent)).status).toBe(403);
  // The label check in `make` spans all clinics, so `gloves` would get a 409 here even with a
  // fresh reference.
  const elsewhere = await clinic.as("secondOwner")("POST", "/api/staff/boxes", { ...sent, label: "cups" });
  expect(elsewhere.body.label).toBe("cups");
});

test("an action sent again within 10 minutes gets its first answer, unless thousands have come after it", async () => {
  let done = 0;
  const actions: Area = {
    name: "actions",
    // With null as the caller there is no clinic to file the answer under, so a hash of the body
    // is used. The counter shows whether the handler ran again.
    routes: (app, platform) => routesFor(app, platform, () => null).post("/api/act", () => ++done),
  };
  const { ask, platform } = openClinic({}, [...allAreas, actions]);
  const act = async (clientRef: number) =>
    (await ask("POST", "/api/act", { clientRef: String(clientRef) })).body;
  const minutes = (count: number) => platform.clock.advance(count * 60_000);

  expect([await act(0), await act(0)]).toEqual([1, 1]);
  minutes(6);
  expect([await act(1), await act(0)]).toEqual([2, 1]);
  minutes(6);
  // At minute 12 the first answer to 0 has run out, because the repeat at minute 6 didn't extend
  // it. The answer to 1 dates from minute 6 and lasts until 16.
  expect([await act(0), await act(1)]).toEqual([3, 2]);
  for (let clientRef = 2; clientRef <= 10_001; clientRef++) await act(clientRef);
  // Reference n got the answer n + 2 in the loop, so 2 has 4 and 10,001 has 10,003. Before a call
  // looks for its answer, it drops the oldest ones beyond `MAX_ANSWERS`: 1 went when 10,001 came,
  // and 0 goes during the call for 2. So 0 runs the handler once more.
  expect([await act(2), await act(10_001), await act(0)]).toEqual([4, 10_003, 10_004]);
});

test("a form that is sent for another patient makes another record, and changes another one", async () => {
  const { as, platform } = openClinic();
  const reception = as("reception");
  const sent = { body: "Call them", visibility: "shared", clientRef: "r1" };
  const changed = { mobilePhone: "07709998877", clientRef: "r2" };
  // `storedRef` puts the id from the path before the `clientRef`, so `r1` and `r2` are new again
  // for the second patient. Under `r2` alone the second PATCH would count as repeated, and its
  // body would read as empty.
  for (const id of [putPatient(platform), putPatient(platform)]) {
    const path = `/api/staff/patients/${id}`;
    for (const _time of ["first", "again"]) await reception("POST", `${path}/annotations`, sent);
    expect((await reception("GET", `${path}/annotations`)).body).toHaveLength(1);
    expect((await reception("PATCH", path, changed)).body.mobilePhone).toBe("07709998877");
  }
});

test("a reference that is no short text is refused, for new records and for changes", async () => {
  const reception = openBoxes().as("reception");
  const { id } = (await reception("POST", "/api/staff/boxes", { label: "gloves" })).body;
  for (const clientRef of [7, {}, "x".repeat(101)]) {
    for (const [method, path] of [
      ["POST", "/api/staff/boxes"],
      ["PATCH", `/api/staff/boxes/${id}`],
    ] as const) {
      // The reference is read before the handler can write: in `prepareOnce` for a creation, in
      // `wasChanged` for a PATCH.
      const refused = await reception(method, path, { label: "masks", clientRef });
      expect([method, clientRef, refused.status]).toEqual([method, clientRef, 400]);
    }
  }
  expect((await reception("GET", "/api/staff/boxes")).body).toEqual([{ label: "gloves" }]);
});

test.each([
  ["nothing", "", { status: 200, body: {} }],
  ["JSON under any content type", '{"a":[1]}', { status: 200, body: { a: [1] } }],
  ["half a body", '{"a":', { status: 400, body: { error: "bad_json" } }],
  ["a list", "[1]", { status: 400, body: { error: "bad_request" } }],
])("a body with %s", async (_name, text, answer) => {
  // `parseFields` gets only the bytes and never sees this type, which `fetch` sets by itself when
  // the body is a string.
  const headers = { "content-type": "text/plain;charset=UTF-8" };
  const sent = await openBoxes().as("dentist")(
    "POST",
    "/api/staff/echo",
    new TextEncoder().encode(text),
    headers,
  );
  expect(sent).toMatchObject(answer);
});
