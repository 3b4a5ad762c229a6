/*
 * Runs the staff request functions against a scripted fetch, and checks both what a caller gets
 * and what really goes out. The calls pass through staffFetch, which may repeat a request or renew
 * the session, so the number of requests matters as much as the result. The hooks for navigation
 * and recovery are replaced, and the addresses to which the page would leave gather in one array.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { forgetPageMemory } from "../page-memory.ts";
import { unansweredWrites } from "./api-fetch.ts";
import { json, lines, scriptFetch, status } from "./fetch-fixture.ts";
import { isAsking } from "./running-requests.ts";
import { cookieOf, sessionFixture } from "./session-fixture.ts";
import { setShellNavigate, setShellSessionRecovery } from "./session-hooks.ts";
import { staffFetch } from "./staff-fetch.ts";
import {
  staffRequest,
  staffRequestDeduped,
  staffRequestNoBody,
  staffRequestNoBodyStrict,
  staffRequestOrNull,
  unarriveReservation,
} from "./staff-requests.ts";

const left: string[] = [];
const switchEnded = () => json({ error: "switch_invalid" }, 409);

beforeEach(() => {
  left.length = 0;
  setShellNavigate((path) => left.push(path));
  // The hooks outlast a single test, so a recovery set by an earlier one would otherwise still
  // renew the session here.
  setShellSessionRecovery(null);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** Waits until the page has left, and makes sure that the call has not settled. */
async function expectToLeave(call: Promise<unknown>, target = "/login") {
  // The call can't be awaited, because leavePage ends in a promise that never settles. Both
  // outcomes are noted instead.
  let settled = false;
  const note = () => {
    settled = true;
  };
  call.then(note, note);
  await vi.waitFor(() => expect(left).toEqual([target]));
  // Lets pending promise callbacks run, so that a call which settles just after the page has left
  // is still noticed.
  await new Promise((resolve) => setTimeout(resolve));
  expect(settled).toBe(false);
}

test("a call sends JSON headers that the caller may replace, and is never cached", async () => {
  const sent = scriptFetch(() => json({ id: "p1" }));
  expect(await staffRequest("/patients", { method: "POST", body: "{}" })).toEqual({ id: "p1" });
  await staffRequest("/patients", { method: "POST", headers: { "Content-Type": "text/csv" } });
  expect(lines(sent)).toEqual(["POST /api/staff/patients", "POST /api/staff/patients"]);
  expect(sent.map(({ headers }) => headers.get("content-type"))).toEqual(["application/json", "text/csv"]);
  expect(sent[0]?.init).toMatchObject({ cache: "no-store", body: "{}" });
});

test("identical reads at the same time share one request, but not reads with options", async () => {
  const sent = scriptFetch(() => json([1]));
  const [first, second] = await Promise.all([staffRequestDeduped("/rooms"), staffRequestDeduped("/rooms")]);
  expect(first).toBe(second);
  expect(sent).toHaveLength(1);

  // The plain read and the one with options are sent separately, so the count goes from 1 to 3,
  // although both are a GET.
  await Promise.all([staffRequestDeduped("/rooms"), staffRequestDeduped("/rooms", { method: "GET" })]);
  expect(sent).toHaveLength(3);
});

test("a read after a write doesn't share the request of a read that began before it", async () => {
  let answerOld = (_: Response) => {};
  const sent = scriptFetch(({ method, before }) => {
    if (method === "POST" || before > 0) return json(["new"]);
    return new Promise((resolve) => {
      answerOld = resolve;
    });
  });
  const old = staffRequestDeduped("/stock");
  // The old read is still unanswered here. The write ends the sharing with it, so the next two
  // reads share a new request.
  await staffRequest("/stock", { method: "POST" });

  const [first, second] = await Promise.all([staffRequestDeduped("/stock"), staffRequestDeduped("/stock")]);

  expect([first, second]).toEqual([["new"], ["new"]]);
  expect(lines(sent)).toEqual(["GET /api/staff/stock", "POST /api/staff/stock", "GET /api/staff/stock"]);
  answerOld(json(["old"]));
  expect(await old).toEqual(["old"]);
});

test("after a 401 the session is recovered and the request repeated once; a second 401 leads to the sign-in", async () => {
  const recover = vi.fn(async () => "refreshed" as const);
  setShellSessionRecovery(recover);
  scriptFetch(({ before }) => (before === 0 ? status(401) : json("fine")));
  expect(await staffRequestDeduped("/session")).toBe("fine");

  // The recovery reports success, but the repeated request gets a 401 again. That one isn't
  // recovered a second time, so the two calls of this test make two recoveries.
  scriptFetch(() => status(401));
  await expectToLeave(staffRequestDeduped("/session"));
  expect(recover).toHaveBeenCalledTimes(2);
});

test("a write has no answer yet while its session is renewed, so the page asks before it is closed", async () => {
  const recovery = Promise.withResolvers<"refreshed">();
  setShellSessionRecovery(() => recovery.promise);
  const sent = scriptFetch(({ before }) => (before === 0 ? status(401) : json({})));
  const saved = staffRequest("/visits", { method: "POST" });
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  // Lets the 401 be handled. After that the first request is over, and the write counts as
  // unanswered because noteRequest holds it until the recovery ends.
  await new Promise((resolve) => setTimeout(resolve));
  expect(unansweredWrites()).toHaveLength(1);
  recovery.resolve("refreshed");
  await saved;
  expect(unansweredWrites()).toEqual([]);
});

test("after signing in again nothing waits for a read that lost the old session", async () => {
  scriptFetch(() => status(401));
  await expectToLeave(staffRequestDeduped("/home"));
  // The call above never settles, so leavePage has to drop it from the running reads and requests.
  // Otherwise the next read of /home would join it and wait for ever.
  expect(isAsking()).toBe(false);
  scriptFetch(() => json("fine"));
  expect(await staffRequestDeduped("/home")).toBe("fine");
});

/** Answers the outcome of a call, and skips the wait before the second try. */
async function outcomeOf(call: Promise<unknown>) {
  // The catch is attached before the clock moves, so a rejection during the wait isn't reported as
  // unhandled.
  const outcome = call.catch((error) => error);
  await vi.advanceTimersByTimeAsync(300);
  return outcome;
}
const unreachable = () => Promise.reject(new TypeError("Failed to fetch"));

test("a server in trouble is asked once more after 300 ms", async () => {
  // Faking setTimeout alone skips the wait before the repeat, while performance.now, by which
  // staffFetch judges whether the failure came soon enough, stays real.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const sent = scriptFetch(({ before }) => (before === 0 ? status(503) : json("stored")));
  const stored = staffRequestDeduped("/visits", { method: "POST", body: "{}" });
  await vi.advanceTimersByTimeAsync(299);
  // Between the two the page still asks before it is closed.
  expect([sent.length, unansweredWrites().length]).toEqual([1, 1]);
  await vi.advanceTimersByTimeAsync(1);
  expect(await stored).toBe("stored");

  for (const code of [500, 502, 503, 504]) {
    const sent = scriptFetch(() => status(code));
    expect(await outcomeOf(staffRequest("/visits"))).toEqual(new Error(`/api/staff/visits → ${code}`));
    expect(sent).toHaveLength(2);
  }
});

test("a change whose answer is lost is sent once more, under the same name", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  // In staffFetch, named runs once before the first sending, so the repeat carries the same
  // clientRef. A DELETE without a body gets one as well.
  for (const init of [{ method: "POST", body: '{"name":"Gauze"}' }, { method: "DELETE" }]) {
    const sent = scriptFetch(({ before }) => (before === 0 ? unreachable() : json("stored")));
    expect(await outcomeOf(staffRequest("/stock", init))).toBe("stored");
    expect(sent.map(({ clientRef, init }) => [clientRef, init?.body])).toEqual([
      [expect.any(String), init.body],
      [sent[0]?.clientRef, init.body],
    ]);
  }
});

test("a change whose answer is lost isn't sent again after a newer one to the same record", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const sent = scriptFetch(({ before }) => (before === 0 ? unreachable() : json("stored")));
  const change = (body: string) => staffRequest("/rooms/1", { method: "PATCH", body });
  // While the older change waits its 300 ms, the newer one puts its own symbol into lastChanges
  // for the same path. So isReplaced is true, and the older caller gets the first failure. For a
  // POST it would stay false.
  const older = outcomeOf(change('{"name":"Old"}'));
  expect(await change('{"name":"New"}')).toBe("stored");
  expect(await older).toMatchObject({ name: "ApiNetworkError" });
  expect(sent.map(({ init }) => init?.body)).toEqual(['{"name":"Old"}', '{"name":"New"}']);
});

test.each<[string, () => void]>([
  ["the device has no network", () => vi.stubGlobal("navigator", { onLine: false })],
  ["they have waited for long", () => vi.spyOn(performance, "now").mockReturnValue(performance.now() + 6000)],
  [
    "somebody else has signed in",
    () => vi.stubGlobal("document", { cookie: cookieOf(sessionFixture("another")) }),
  ],
])("people hear of a lost answer at once when %s", async (_when, happen) => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  // The event happens inside fetch, after staffFetch has noted the person and the starting time. A
  // clock moved by 6000 ms is past the limit of 5000, and another person is noticed before the
  // second sending.
  const sent = scriptFetch(() => {
    happen();
    return unreachable();
  });
  expect(await outcomeOf(staffRequest("/visits", { method: "POST" }))).toMatchObject({
    name: "ApiNetworkError",
  });
  expect(sent).toHaveLength(1);
});

test("a 401 after a repeated 5xx still recovers the session", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  setShellSessionRecovery(async () => "refreshed");
  // The 500 makes staffFetch repeat, and the repeat recovers the session by itself. That makes
  // three requests; a fourth would get a 404 and fail the test.
  const answers = [status(500), status(401), json("fine")];
  scriptFetch(() => answers.shift() ?? status(404));
  expect(await outcomeOf(staffRequest("/session"))).toBe("fine");
});

/**
 * Functions without arguments, so that the tables below can put the same answers to all of them.
 * The space in "a b" shows that the id is encoded, as a%20b.
 */
const calls = {
  staffFetch: () => staffFetch("/api/staff/x", { method: "POST" }),
  staffRequest: () => staffRequest("/x"),
  staffRequestOrNull: () => staffRequestOrNull("/x"),
  staffRequestNoBody: () => staffRequestNoBody("/x", { method: "DELETE" }),
  staffRequestNoBodyStrict: () => staffRequestNoBodyStrict("/x", { method: "DELETE" }),
  unarriveReservation: () => unarriveReservation("a b"),
};
type Call = keyof typeof calls;

// One refusal has several meanings: a 404 rejects in staffRequest and staffRequestNoBodyStrict, is
// null in staffRequestOrNull and unarriveReservation, and passes as done in staffRequestNoBody.
test.each<[Call, number, unknown]>([
  ["staffRequest", 404, new Error("/api/staff/x → 404")],
  ["staffRequest", 409, new Error("/api/staff/x → 409")],
  ["staffRequest", 422, new Error("/api/staff/x → 422")],
  ["staffRequestOrNull", 404, null],
  ["staffRequestOrNull", 403, new Error("/api/staff/x → 403")],
  ["staffRequestNoBody", 200, undefined],
  ["staffRequestNoBody", 404, undefined],
  ["staffRequestNoBody", 409, new Error("/api/staff/x → 409")],
  ["staffRequestNoBody", 500, new Error("/api/staff/x → 500")],
  ["staffRequestNoBodyStrict", 404, new Error("/api/staff/x → 404")],
  ["unarriveReservation", 404, null],
  ["unarriveReservation", 409, { ok: false, reason: "visit_has_data", blockedBy: undefined }],
  ["unarriveReservation", 500, new Error("/api/staff/reservations/a%20b/unarrive → 500")],
])("%s answered %d without JSON", async (call, code, outcome) => {
  const sent = scriptFetch(() => status(code));
  const result = await calls[call]().catch((error) => error);
  expect(result).toEqual(outcome);
  // A 500 is sent again, here after a real wait of 300 ms, because this test fakes no timers.
  expect(sent).toHaveLength(code < 500 ? 1 : 2);
});

// A 409 closes the page only when its body says switch_invalid; the 409 without JSON in the table
// above remains a refusal. The check reads a clone, so the caller can still read the body.
test.each(Object.keys(calls) as Call[])(
  "%s leads away from the page when the operator's switch has ended",
  async (call) => {
    scriptFetch(({ url }) =>
      url.endsWith("/status")
        ? json({ ok: true, active: true })
        : url.endsWith("/exit")
          ? json({})
          : switchEnded(),
    );
    await expectToLeave(calls[call](), "/app/superadmin");
  },
);

test.each(Object.keys(calls) as Call[])(
  "%s renews a run-out session, counts as unanswered when nobody can say whether it is over, and else leads to the sign-in",
  async (call) => {
    setShellSessionRecovery(async () => "refreshed");
    const sent = scriptFetch(({ before }) => (before === 0 ? status(401) : json({})));
    await calls[call]();
    expect(sent).toHaveLength(2);

    // A recovery that rejects must not sign anybody out. It surfaces as SessionUndeterminedError
    // under the name ApiNetworkError, and isConnectionLost excludes it, so a write isn't sent
    // again.
    setShellSessionRecovery(() => Promise.reject(new Error("anything")));
    scriptFetch(() => status(401));
    await expect(calls[call]()).rejects.toMatchObject({
      name: "ApiNetworkError",
      message: expect.stringMatching(/^\/api\/staff\/.* → 401 \(session undetermined\)$/),
    });
    expect(left).toEqual([]);

    setShellSessionRecovery(async () => "dead");
    await expectToLeave(calls[call]());
  },
);

test.each<Call>(["staffRequestNoBody", "staffRequestNoBodyStrict"])(
  "%s did not reach the server when a web page answers",
  async (call) => {
    // In the table above a bare 200 means success for staffRequestNoBody, so the status alone
    // can't tell this page from an answer of the API.
    scriptFetch(() => new Response("<h1>Pay your bill</h1>", { headers: { "content-type": "text/html" } }));
    await expect(calls[call]()).rejects.toMatchObject({ name: "ApiNetworkError" });
  },
);

test("undoing an arrival says what was done or why it isn't possible", async () => {
  const answers = [
    json({ status: "booked", archivedVisits: 1 }),
    json({ noop: true }),
    json({ reason: "visit_has_data", blockedBy: "payments" }, 409),
  ];
  const sent = scriptFetch(() => answers.shift() ?? status(404));
  expect(await unarriveReservation("r1")).toEqual({
    ok: true,
    status: "booked",
    noop: false,
    archivedVisits: 1,
  });
  // An answer with noop alone has neither status nor count, so the result fills in "booked" and 0.
  expect(await unarriveReservation("r1")).toEqual({
    ok: true,
    status: "booked",
    noop: true,
    archivedVisits: 0,
  });
  expect(await unarriveReservation("r1")).toEqual({
    ok: false,
    reason: "visit_has_data",
    blockedBy: "payments",
  });
  expect(lines(sent)[0]).toBe("POST /api/staff/reservations/r1/unarrive");
});

test("an answer that breaks off is a network error, and one that is not JSON is another error", async () => {
  // The stream fails when it is read, after fetch has already resolved with a response. The loss
  // must still count as a network error.
  const broken = new ReadableStream({ pull: (stream) => stream.error(new TypeError("network error")) });
  scriptFetch(() => new Response(broken));
  await expect(staffRequest("/patients")).rejects.toMatchObject({ name: "ApiNetworkError" });
  scriptFetch(() => status(200));
  await expect(staffRequest("/patients")).rejects.toThrow(SyntaxError);
});

test("after a sign-out no answer from before it is named to the clinic, nor one that comes late", async () => {
  const late = Promise.withResolvers<void>();
  const sent = scriptFetch(async ({ before }) => {
    if (before === 1) await late.promise;
    return Response.json(["Sara"], { headers: { etag: "1" } });
  });
  const shown = [await staffRequest("/patients")];
  const onItsWay = staffRequest("/staff");
  forgetPageMemory();
  late.resolve();
  shown.push(await onItsWay);
  shown.push(await staffRequest("/patients"), await staffRequest("/staff"));
  shown.push(await staffRequest("/patients"));
  // The third and fourth requests follow the forgetting, so they name nothing, though both
  // addresses had been answered with the etag 1. The fifth names the etag that the third brought.
  expect(sent.map(({ headers }) => headers.get("if-none-match"))).toEqual([null, null, null, null, "1"]);
});
