/*
 * Runs the patients' portal against a scripted fetch and checks both sides of it: the requests
 * that go out, and what callers get for good answers, refusals and broken connections. Tests
 * script the answers first, then call the shared portal object or a booking function, and compare
 * the recorded requests with the expected ones. The watched session is module state in the
 * requests module, so a test that sets it has to clear it before the next one runs.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, lines, scriptFetch, status } from "../../requests/fetch-fixture.ts";
import { createPortalBooking, fetchSiteTeam, isSlotSpanUnsupported } from "./booking.ts";
import { createLivePatientPortalData, type PatientPortalData } from "./portal-data.ts";
import { isRateLimited, watchPortalSession } from "./requests.ts";

// Puts the real globals back, so that the answers scripted for one test can't serve the next.
afterEach(() => vi.unstubAllGlobals());

/**
 * One object can serve every test because creating it sends nothing; requests start only when a
 * method is called, after the test has scripted its answers.
 */
const portal = createLivePatientPortalData();
/**
 * Rejects with a TypeError, as fetch itself does when no response arrives. Such an error carries
 * no status, and that is how the portal tells it from a refusal.
 */
const noNetwork = () => Promise.reject(new TypeError("failed"));
/** The server has done the work, but the connection breaks within its answer. */
const cutOff = () =>
  new Response(new ReadableStream({ pull: (stream) => stream.error(new TypeError("network error")) }));
/**
 * The cast drops the parameter types, so that table rows can name a method and pass bare argument
 * lists, even shorter ones than its signature asks for.
 */
const call = (method: keyof PatientPortalData, args: unknown[]) =>
  (portal[method] as (...args: unknown[]) => Promise<unknown>)(...args);

// Columns: method, arguments, expected request, handling of a 404, and expected body. The patient
// id "p1" appears in no expected request, since the server knows the patient from the sign-in. The
// album id "a?b" must arrive as a%3Fb, or its second half would be read as a query string.
test.each<[keyof PatientPortalData, unknown[], string, "strict" | "null", string?]>([
  ["getClinicBrand", [], "GET /api/site/brand", "strict"],
  ["getServices", [], "GET /api/site/services", "strict"],
  ["getBookingSlots", [], "GET /api/site/slots?dayOffset=0", "strict"],
  ["createBookingRequest", [], "POST /api/site/booking", "strict", "{}"],
  ["getUser", ["u1"], "GET /api/portal/me", "null"],
  ["getPatientLite", ["p1"], "GET /api/portal/patient", "null"],
  ["getAlbums", ["p1"], "GET /api/portal/albums", "strict"],
  ["getSharedImages", ["a?b"], "GET /api/portal/albums/a%3Fb/images", "strict"],
  ["getQueries", ["p1"], "GET /api/portal/queries?limit=500", "strict"],
  ["sendQuery", ["p1", "سؤال"], "POST /api/portal/queries", "strict", '{"body":"سؤال"}'],
  ["getUpcoming", ["p1"], "GET /api/portal/upcoming", "strict"],
  ["getPlanLite", ["p1"], "GET /api/portal/plan", "null"],
  ["getAdvice", ["p1"], "GET /api/portal/advice", "strict"],
  ["getRegimens", ["p1"], "GET /api/portal/regimens", "strict"],
  ["getNotifications", [], "GET /api/portal/notifications", "strict"],
])("%s of %j is %s and %s", async (method, args, request, handling, body) => {
  const sent = scriptFetch(() => status(404));
  // A 404 means "nothing there" for the methods marked "null"; for the strict ones it is an error
  // that keeps its status.
  if (handling === "null") expect(await call(method, args)).toBeNull();
  else await expect(call(method, args)).rejects.toMatchObject({ name: "PortalApiError", status: 404 });
  expect(lines(sent)).toEqual([request]);
  // Reads have no body, so undefined is expected for them. The sendQuery row passes no clientRef,
  // and JSON.stringify drops undefined fields, which leaves only the text.
  expect(sent[0]?.init?.body).toBe(body);

  // A server in trouble must not look like an absent record, so even the methods marked "null"
  // throw on 503.
  scriptFetch(() => status(503));
  await expect(call(method, args)).rejects.toThrow(/^\/api\/.* → 503$/);
});

test("patients have no password to change, and visitors read no bookings, so the clinic isn't asked", async () => {
  // The scripted answer is a success on purpose: results that still say "failed", null and empty
  // show that they are decided without the server.
  const sent = scriptFetch(() => json({ ok: true }));
  expect(await portal.requestPasswordChange("Garden 12")).toEqual({ ok: false, reason: "failed" });
  expect(await portal.getPasswordRequestStatus()).toBeNull();
  expect(await portal.getBookingRequests()).toEqual([]);
  expect(sent).toEqual([]);
});

test("a patient's questions come from all pages, the older ones first", async () => {
  // The first page holds the newest item and the cursor "c" leads to the older ones. The pages
  // arrive as [3] and then [1, 2], and have to be joined in reverse.
  scriptFetch(({ url }) =>
    json(url.includes("before=c") ? { items: [1, 2], nextCursor: null } : { items: [3], nextCursor: "c" }),
  );
  expect(await portal.getQueries()).toEqual([1, 2, 3]);
});

test("the session of another patient counts as none", async () => {
  scriptFetch(() => json({ id: "u1" }));
  expect(await portal.getUser("u1")).toEqual({ id: "u1" });
  expect(await portal.getUser("u2")).toBeNull();
});

test("a request that finds the session ended says so once, unless somebody has signed in again", async () => {
  // Both answers are held back, so the test decides when each request learns that its session has
  // ended.
  const refusals = Array.from({ length: 2 }, () => Promise.withResolvers<Response>());
  let asked = 0;
  scriptFetch(() => (refusals[asked++] as (typeof refusals)[0]).promise);
  const settled = vi.fn();
  const ask = () => void portal.getPatientLite().then(settled, settled);
  const refuse = async (number: number) => {
    refusals[number]?.resolve(status(401));
    // A timer runs after the pending promise callbacks, so the 401 has gone through the whole
    // chain before anything is expected.
    await new Promise((resolve) => setTimeout(resolve));
  };

  const watch = (end: () => void) => watchPortalSession({ isOther: () => false, end });
  // Ending also stops the watch, as a page that leaves its session would. `forget` is assigned
  // below, but is read only once a refusal arrives.
  const end = vi.fn(() => forget());
  const forget = watch(end);
  ask();
  ask();
  await refuse(0);
  expect(end).toHaveBeenCalledOnce();
  const endNext = vi.fn();
  const forgetNext = watch(endNext);
  // The second request began under the first session. Its late 401 finds another session watched,
  // so it ends neither of them, and its promise stays pending like the first one.
  await refuse(1);
  // Left in place, this watch would make a 401 in a later test never settle, such as the sign-in
  // with wrong details.
  forgetNext();
  expect([end.mock.calls.length, endNext.mock.calls.length, settled.mock.calls.length]).toEqual([1, 0, 0]);
});

// Only a whole number of seconds above zero counts as a wait. Zero and the date form of the header
// leave it undefined, yet the error is still recognised as a rate limit by its status.
test.each([
  ["30", 30],
  ["0", undefined],
  ["Sun, 09 Mar 2025 11:05:00 GMT", undefined],
])("a rate limit with retry-after %s", async (header, seconds) => {
  scriptFetch(() => new Response("", { status: 429, headers: { "retry-after": header } }));
  const error = await portal.getServices().catch((error) => error);
  expect(error.retryAfterSec).toBe(seconds);
  expect(isRateLimited(error)).toBe(true);
});

// Answers are functions because a response body can be read only once, and each row is used for
// two requests. 502 counts as "network", while 500 and 507 have reasons of their own; a 401 gets
// none, as it concerns what was typed.
test.each([
  ["the details are wrong", () => status(401), { ok: false }],
  ["there is no network", noNetwork, { ok: false, reason: "network" }],
  ["the server is in trouble", () => status(502), { ok: false, reason: "network" }],
  ["the server itself fails", () => status(500), { ok: false, reason: "broken" }],
  ["the server's disk is full", () => status(507), { ok: false, reason: "full" }],
  ["somebody tried too often", () => status(429), { ok: false, reason: "rate_limited" }],
  ["all is well", () => json({ ok: true, user: { id: "u1" } }), { ok: true, user: { id: "u1" } }],
])("a sign-in when %s", async (_, answer, result) => {
  const sent = scriptFetch(answer);
  expect(await portal.login("ali7", "0770")).toEqual(result);
  expect(sent[0]?.init?.body).toBe('{"username":"ali7","phone":"0770"}');
  expect(await portal.askForUsername("0770")).toEqual(result);
  expect([lines(sent)[1], sent[1]?.init?.body]).toEqual([
    "POST /api/portal/forgot-username",
    '{"phone":"0770"}',
  ]);
});

const uuid = "0f8fad5b-d9cb-469f-a165-70867728950E";
// Arguments are day, team, minutes, the booking to exclude, and service. Null and NaN are left out
// of the query, and so is the id "pending:1", while the uuid goes out unchanged, capital letter
// included.
test.each<[unknown[], string]>([
  [[], "dayOffset=0&q=1"],
  [[3, "t1", 90, uuid], `dayOffset=3&q=1&team=t1&minutes=90&exclude=${uuid}`],
  [[3, null, Number.NaN, "pending:1"], "dayOffset=3&q=1"],
  [[0, null, 30, null, "s1"], "dayOffset=0&q=1&minutes=30&service=s1"],
])("free times of %j are asked with %s", async (args, query) => {
  const sent = scriptFetch(() => json([]));
  await call("getBookingSlotsQ", args);
  expect(lines(sent)).toEqual([`GET /api/site/slots?${query}`]);
});

// 14 and 481 lie just outside the range 15 to 480, and 7.5 is below it and no whole number either.
test.each([7.5, 14, 481])("a span of %d minutes is refused before any request", async (minutes) => {
  const sent = scriptFetch(() => json([]));
  const error = await portal.getBookingSlotsQ(0, null, minutes).catch((error) => error);
  expect(error.message).toBe(`slot span ${minutes} outside 15..480`);
  expect([isSlotSpanUnsupported(error), isSlotSpanUnsupported(null)]).toEqual([true, false]);
  expect(sent).toEqual([]);
});

const dentist = { id: "t1", nameAr: "سارة", nameEn: "Sara", bookable: true };
test.each([
  ["all is well", () => json({ members: [dentist], featured: [1] }), { members: [dentist], featured: [1] }],
  ["a field is no list", () => json({ members: "none" }), { members: [], featured: [] }],
  ["there is no object", () => json(null), { members: [], featured: [] }],
])("the public team when %s", async (_, answer, team) => {
  const sent = scriptFetch(answer);
  expect(await fetchSiteTeam()).toEqual(team);
  expect(lines(sent)).toEqual(["GET /api/site/team"]);
});

// The 503 carries a usable member list, which must be ignored: a failed read has to reject, or the
// page would take it for a clinic without a team.
test.each([
  ["refused", () => json({ members: [dentist] }, 503)],
  ["lost", noNetwork],
])("a public team that is %s isn't an empty one", async (_, answer) => {
  scriptFetch(answer);
  await expect(fetchSiteTeam()).rejects.toThrow();
});

const booked = { id: "r1", ref: "BK-7", dateKey: "2025-03-09", time: "09:30" };
// The status outranks the body: a complete booking sent with 400 or 502 is still no success. A 429
// means "rate_limited" unless its body names too_many_unseen, and a success without a reference
// isn't accepted as a booking.
test.each([
  ["booked", () => json(booked), { ok: true, booking: booked }],
  ["without a reference", () => json({ id: "r1" }), { ok: false }],
  ["taken", () => status(409), { ok: false, reason: "slot_taken" }],
  ["the time has passed", () => status(410), { ok: false, reason: "past" }],
  ["too many", () => status(429), { ok: false, reason: "rate_limited" }],
  [
    "nobody has looked at the earlier ones",
    () => json({ error: "too_many_unseen" }, 429),
    { ok: false, reason: "unseen" },
  ],
  ["refused", () => json(booked, 400), { ok: false, reason: "refused" }],
  ["by an operator who only looks", () => json({ error: "preview" }, 403), { ok: false, reason: "preview" }],
  ["a server in trouble", () => json(booked, 502), { ok: false }],
  ["no network", noNetwork, { ok: false, reason: "network" }],
  ["the answer is lost on the way", cutOff, { ok: false, reason: "network" }],
])("a new booking: %s", async (_, answer, result) => {
  const sent = scriptFetch(answer);
  const draft = {
    serviceId: "s1",
    teamId: null,
    dateKey: "2025-03-09",
    time: "09:30",
    note: "ألم",
    clientRef: "b1",
  };
  expect(await createPortalBooking(draft)).toEqual(result);
  expect(lines(sent)).toEqual(["POST /api/portal/booking"]);
  expect(JSON.parse(String(sent[0]?.init?.body))).toEqual({ op: "create", ...draft });
});

// After a 502 or no answer nobody knows whether the booking was moved, hence "unclear" and not a
// plain refusal. Reasons outside the known ones, like "odd", are dropped.
test.each([
  ["moved", () => json({ ok: true }), { ok: true }],
  ["one move a week", () => json({ ok: false, reason: "limit" }), { ok: false, reason: "limit" }],
  ["taken", () => json({ ok: false, reason: "slot_taken" }, 409), { ok: false, reason: "slot_taken" }],
  ["another reason", () => json({ ok: false, reason: "odd" }), { ok: false }],
  ["too many", () => status(429), { ok: false, reason: "rate_limited" }],
  ["refused", () => json({ ok: true }, 404), { ok: false }],
  ["a server in trouble", () => status(502), { ok: false, reason: "unclear" }],
  ["no answer", noNetwork, { ok: false, reason: "unclear" }],
])("moving a booking: %s", async (_, answer, result) => {
  const sent = scriptFetch(answer);
  const slot = { dateKey: "2025-03-09", dayOffset: 1, hour: 9 };
  expect(await portal.manageBooking("reschedule", "r1", slot)).toEqual(result);
  expect(sent[0]?.init?.body).toBe(JSON.stringify({ op: "reschedule", reservationId: "r1", ...slot }));
});

test("only alerts that exist are marked as read, and a failure marks none", async () => {
  let sent = scriptFetch(() => json({ marked: 1 }));
  // Numbers are filtered out, which leaves no ids here, so 0 comes back without a request.
  expect(await portal.markNotificationsRead([1, 2])).toBe(0);
  expect(sent).toEqual([]);
  expect(await portal.markNotificationsRead([1, "n1"])).toBe(1);
  expect(sent[0]?.init).toMatchObject({ method: "PATCH", body: '{"ids":["n1"]}' });
  sent = scriptFetch(noNetwork);
  expect(await portal.markNotificationsRead(["n1"])).toBe(0);
});
