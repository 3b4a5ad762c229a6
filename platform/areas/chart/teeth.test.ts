/*
 * Drives the tooth chart and the clinic's numbering through the staff API. The tests write marks
 * with PUT, remove them with DELETE, and compare the answers, the history and the list from GET.
 * Several send a request twice with one clientRef, as a client does that got no answer, to pin
 * down what a repeat may change. The others cover the limits of notes and history, and refusals by
 * role, clinic and unknown code.
 */
import { expect, test } from "vitest";
import { openClinic } from "../../clinic-fixture.ts";
import { putPatient } from "../../records-fixture.ts";
import { seats } from "../../seed/people.ts";

/**
 * ask is the dentist, who does most of the charting here; as is for the tests that need somebody
 * else.
 */
function openChart() {
  const { as, platform } = openClinic();
  const path = `/api/staff/patients/${putPatient(platform)}/teeth`;
  return { as, path, ask: as("dentist"), clock: platform.clock };
}

test("a write keeps the fields it leaves out, clears those it sets to null, and records its author", async () => {
  const { as, ask, path } = openChart();
  // D is sent twice and out of order. The answer holds M, O, D without the double, and the status
  // that wasn't sent becomes "watch".
  const first = await ask("PUT", `${path}/36`, { condition: "caries", surfaces: ["D", "O", "D", "M"] });
  expect(first.body).toMatchObject({
    tooth: "36",
    status: "watch",
    condition: "caries",
    procedureStatus: null,
    surfaces: ["M", "O", "D"],
    note: "",
    updatedBy: seats.dentist.id,
  });

  // One letter over the limit, so the first 500 are kept.
  const note = "ن".repeat(501);
  await as("owner")("PUT", `${path}/36`, { status: "problem", note, procedureStatus: "planned" });
  // Null and leaving out differ: condition, note and surfaces are cleared, while status and
  // procedureStatus keep what the owner set.
  const last = (await ask("PUT", `${path}/36`, { condition: null, note: null, surfaces: null })).body;
  expect(last).toMatchObject({
    status: "problem",
    condition: null,
    procedureStatus: "planned",
    surfaces: [],
  });
  // The record and its newest history entry share one reading of the clock.
  expect(last.updatedAt).toBe(last.history[2].at);
  expect(last.history).toMatchObject([
    { by: seats.dentist.id, status: "watch", condition: "caries", procedureStatus: null, note: "" },
    { by: seats.owner.id, status: "problem", condition: "caries", note: note.slice(0, 500) },
    { by: seats.dentist.id, status: "problem", condition: null, procedureStatus: "planned", note: "" },
  ]);

  // An empty body still charts the tooth. It is written after 36 but listed before it, because the
  // list goes by tooth.
  await ask("PUT", `${path}/11`, {});
  const { teeth } = (await as("reception")("GET", path)).body;
  expect(teeth.map((record: { tooth: string }) => record.tooth)).toEqual(["11", "36"]);
  expect(teeth[1]).toEqual(last);
});

test("a write that is sent again changes nothing, even after a newer one, but the same mark can be made anew", async () => {
  const { ask, path } = openChart();
  const mark = { status: "ok", note: "", surfaces: ["O", "M"], clientRef: "first" };
  const first = await ask("PUT", `${path}/85`, mark);
  expect((await ask("PUT", `${path}/85`, mark)).body).toEqual(first.body);
  const newer = await ask("PUT", `${path}/85`, { status: "problem", clientRef: "second" });
  // The late repeat gets the tooth as it is now, not its own old answer, and doesn't overwrite the
  // newer mark.
  expect((await ask("PUT", `${path}/85`, mark)).body).toEqual(newer.body);
  // The same fields under a new clientRef are a new write. Three entries in the history mean that
  // neither repeat left one.
  const anew = await ask("PUT", `${path}/85`, { ...mark, clientRef: "third" });
  expect(anew.body).toMatchObject({ status: "ok", history: [{}, {}, {}] });

  await ask("DELETE", `${path}/85`);
  // Answered with 200 although the tooth is gone, but the empty list shows that nothing was
  // stored.
  expect((await ask("PUT", `${path}/85`, mark)).status).toBe(200);
  expect((await ask("GET", path)).body.teeth).toEqual([]);
});

test("a deletion that is sent again removes nothing that was charted since", async () => {
  const { ask, path } = openChart();
  await ask("PUT", `${path}/85`, { status: "problem" });
  // A DELETE carries its clientRef in the query.
  const clear = () => ask("DELETE", `${path}/85?clientRef=first`);
  expect((await clear()).status).toBe(200);
  // Charted anew between the two deletions; the second one has to leave this mark standing.
  await ask("PUT", `${path}/85`, { status: "watch" });
  expect((await clear()).status).toBe(200);
  expect((await ask("GET", path)).body.teeth).toHaveLength(1);
});

test("the history holds the last 60 writes", async () => {
  const { ask, path } = openChart();
  // Writes 61 notes, 0 to 60. With room for 60 entries the first drops out, and 1 to 60 remain,
  // oldest first.
  for (let n = 0; n <= 60; n++) await ask("PUT", `${path}/21`, { note: `${n}` });
  const [tooth] = (await ask("GET", path)).body.teeth;
  expect(tooth.history.map((entry: { note: string }) => Number(entry.note))).toEqual(
    Array.from({ length: 60 }, (_, index) => index + 1),
  );
});

test("clearing a tooth removes its history too", async () => {
  const { ask, path } = openChart();
  await ask("PUT", `${path}/21`, { status: "problem" });
  expect((await ask("DELETE", `${path}/21`)).status).toBe(200);
  // Without a clientRef this isn't a repeat, so a tooth that is already gone is not found.
  expect((await ask("DELETE", `${path}/21`)).status).toBe(404);
  expect((await ask("PUT", `${path}/21`, {})).body).toMatchObject({ status: "watch", history: [{}] });
});

// 19 and 56 aren't among the numbers that can be charted, and "Caries" differs from the code by
// its capital letter.
test.each([
  ["19", {}],
  ["56", {}],
  ["36", { status: "bad" }],
  ["36", { condition: "Caries" }],
  ["36", { surfaces: ["X"] }],
])("tooth %s with %j is refused", async (tooth, mark) => {
  const { ask, path } = openChart();
  expect((await ask("PUT", `${path}/${tooth}`, mark)).status).toBe(400);
  expect((await ask("GET", path)).body).toEqual({ teeth: [] });
});

test("whoever is no dentist any more reads why they can't chart", async () => {
  const { as, path } = openChart();
  const { body } = await as("reception")("PUT", `${path}/11`, { status: "ok" });
  expect(body).toMatchObject({ messageEn: expect.stringMatching(/role/), messageAr: expect.any(String) });
});

test("only dentists can chart, and only a clinic's owner can choose its numbering", async () => {
  const { as, ask, path } = openChart();
  const numbering = "/api/staff/tooth-numbering";
  // None of these calls has a body. The role is checked first (403), then the patient (404). The
  // owner passes the role and fails on the missing system (400).
  for (const [person, method, url, status] of [
    ["reception", "PUT", `${path}/11`, 403],
    ["reception", "DELETE", `${path}/11`, 403],
    ["secondOwner", "PUT", `${path}/11`, 404],
    ["secondOwner", "DELETE", `${path}/11`, 404],
    ["secondOwner", "GET", path, 404],
    ["dentist", "PATCH", numbering, 403],
    ["owner", "PATCH", numbering, 400],
  ] as const) {
    expect((await as(person)(method, url)).status, `${person} ${method} ${url}`).toBe(status);
  }
  expect((await ask("GET", numbering)).body).toEqual({ system: "fdi" });
  expect((await as("owner")("PATCH", numbering, { system: "palmer" })).body).toEqual({ system: "palmer" });
  expect((await ask("GET", numbering)).body).toEqual({ system: "palmer" });
  // The choice belongs to one clinic; the other still reads the default.
  expect((await as("secondOwner")("GET", numbering)).body).toEqual({ system: "fdi" });
});
