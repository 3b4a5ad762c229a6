/*
 * Checks how the operator's seat is read from the server, shown in the banner and the chip, and
 * left again. The hook tests go through askWith, which scripts the server's answers in order and
 * moves a fake clock, so that pauses and time limits pass at once. The banner tests render the
 * component with SWITCH, changed where a case needs it. Page loads go to a shared mock, whose
 * calls tell where the operator would have been led.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render, renderHook } from "vitest-browser-react";
import { apiFetch } from "../../../data/requests/api-fetch.ts";
import { noteClinicTime } from "../../../data/requests/clinic-clock.ts";
import { documentCookies } from "../../../data/requests/cookie-store.ts";
import { json, lines, type Sent, scriptFetch, status } from "../../../data/requests/fetch-fixture.ts";
import { dropHeldSession, holdSession } from "../../../data/requests/held-session.ts";
import { sessionFixture } from "../../../data/requests/session-fixture.ts";
import { loadTexts, STR } from "../dictionary/dictionary.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import { readStoredLens, storeLens } from "../staff-lens.ts";
import { SuperadminIdentityChip } from "./SuperadminIdentityChip.tsx";
import { SuperadminSessionBanner } from "./SuperadminSessionBanner.tsx";
import { type OperatorSwitch, useOperatorSwitch } from "./use-operator-switch.ts";

/**
 * vi.mock is moved above the imports, so the mock that its factory uses has to be created by
 * vi.hoisted. A plain constant would not be initialised yet.
 */
const loadAnew = vi.hoisted(() => vi.fn());
vi.mock("../../../shell/auth/load-anew.ts", () => ({ loadAnew }));

const START = Date.parse("2025-03-09T08:00:00Z");
/**
 * The seat ends 90 seconds after START, where the fake clock begins, so the countdown opens at
 * 1:30.
 */
const SWITCH: OperatorSwitch = {
  active: true,
  seatName: "Dr. Zainab",
  role: "sub_admin",
  clinicName: "Nakhla",
  expiresAt: new Date(START + 90_000).toISOString(),
};
/**
 * A function, because the body of a Response can be read only once and askWith may repeat an
 * answer.
 */
const inSeat = () => json({ ok: true, ...SWITCH });
const noAnswer = () => Promise.reject(new TypeError("Failed to fetch"));
/**
 * Stays pending, so only the caller's own time limit gets past it.
 */
const never = () => new Promise<Response>(() => {});

beforeEach(async () => {
  await Promise.all([loadTexts("ar"), loadTexts("en")]);
  // Only these four are faked. Other timers, such as setInterval and requestAnimationFrame, stay
  // real.
  vi.useFakeTimers({ now: START, toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  // One mock serves all the tests here, and calls left from an earlier one would be counted.
  loadAnew.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Opens `/app`. Each request gets the next answer, and the last answer repeats. */
async function askWith(...answers: ((sent: Sent) => Response | Promise<Response>)[]) {
  // The number of requests sent before this one picks the answer.
  const log = scriptFetch((sent) => (answers[sent.before] ?? (answers.at(-1) as () => Response))(sent));
  const hook = await renderHook((path?: string) => useOperatorSwitch(path ?? "/app"));
  // Moves the clock inside act, so that state set by timers and answers is rendered before the
  // test looks at it.
  const pass = (ms: number) => hook.act(() => vi.advanceTimersByTimeAsync(ms));
  // No time passes, but promises that are already settled get to run, so the first answer is in
  // place when askWith returns.
  await pass(0);
  const goTo = async (path: string) => {
    await hook.rerender(path);
    await pass(0);
  };
  return { log, result: hook.result, goTo, pass };
}

// The second answer has no `active`, which reads as false. The ten minutes afterwards show that a
// known answer starts no further requests.
test("the server is asked once for every page that is opened", async () => {
  const { log, result, goTo, pass } = await askWith(inSeat, () => json({ ok: true }));
  expect(result.current).toEqual(SWITCH);
  await goTo("/app/chats");
  expect(result.current).toEqual({ active: false });
  await pass(600_000);
  expect(lines(log)).toEqual(Array(2).fill("GET /api/staff/superadmin/status"));
  expect(log[0]?.init?.cache).toBe("no-store");
});

// The last column tells whether the previous status stays. It does where readSwitch gives
// undefined, which also plans another question. A refusal gives null, which clears the status and
// plans nothing.
test.each([
  ["without a network", noAnswer, true],
  ["that takes too long", never, true],
  ["of a server in trouble", () => status(503), true],
  ["that comes too often", () => status(429), true],
  ["that timed out", () => status(408), true],
  ["that can't be read", () => status(200), true],
  ["that says nothing", () => json({ ok: false, active: false }), true],
  ["that refuses", () => status(403), false],
])("what an answer %s changes", async (_which, answer, keeps) => {
  const { result, goTo, pass } = await askWith(inSeat, answer, () => json({ ok: true, active: false }));
  await goTo("/app/chats");
  expect(result.current).toEqual(keeps ? SWITCH : null);
  // when the answer told nothing, the server is soon asked again
  await pass(15_000);
  // Most cases ask again after 2 seconds. The one that never answers takes longest: 10 seconds
  // until the limit, then the pause of 2, so the third answer comes at 12 seconds.
  expect(result.current).toEqual(keeps ? { active: false } : null);
});

test("after a reload during a server error, the banner comes without opening another page", async () => {
  const { log, result, pass } = await askWith(noAnswer, () => status(500), inSeat);
  expect(result.current).toBeNull();
  // The pause doubles after each failure: the second question comes at 2 seconds and the third 4
  // seconds later, at 6.
  await pass(6000);
  expect(result.current).toEqual(SWITCH);
  expect(log).toHaveLength(3);
});

test("when the operator's seat has changed, the page is loaded anew", async () => {
  const own = () => json({ ok: true, active: false });
  const inOther = () => json({ ok: true, ...SWITCH, seatName: "Dr. Rand" });
  // One answer for each page in turn. The 403 at /app/settings loads nothing and leaves the last
  // known seat in place, so /app/reservations is compared with Dr. Rand's seat and is loaded anew.
  // /app then finds the same seat again.
  const { goTo } = await askWith(inSeat, inSeat, inOther, () => status(403), own, own, inSeat);
  await goTo("/app/chats");
  expect(loadAnew).not.toHaveBeenCalled();
  for (const path of ["/app/profiles", "/app/settings", "/app/reservations", "/app"]) await goTo(path);
  expect(loadAnew.mock.calls).toEqual([["/app/profiles"], ["/app/reservations"]]);
  // A seat in a clinic has no console.
  await goTo("/app/superadmin");
  expect(loadAnew.mock.lastCall).toEqual(["/app"]);
});

// The columns are the answer on opening, the answer on coming back, and the expected page loads.
test.each([
  ["another seat", SWITCH, { ...SWITCH, seatName: "Dr. Rand" }, [["/app"]]],
  ["a seat", { active: false }, SWITCH, [["/app"]]],
  // They stay in their own seat then.
  ["a look at a patient's portal", { active: false }, { ...SWITCH, role: "patient" }, []],
])(
  "a page that the operator comes back to, after they took %s in another tab",
  async (_what, first, then, loaded) => {
    const session = sessionFixture("operator");
    const user = { ...session.user, app_metadata: { platform_superadmin: true } } as const;
    // On return the hook asks only if isOperator() holds, so an operator's session has to be held
    // first.
    holdSession(documentCookies, { ...session, user });
    const { pass } = await askWith(
      () => json({ ok: true, ...first }),
      () => json({ ok: true, ...then }),
    );
    window.dispatchEvent(new Event("focus"));
    await pass(0);
    expect(loadAnew.mock.calls).toEqual(loaded);
    // The session is kept in the document's cookies, which the next test would share.
    dropHeldSession(documentCookies);
  },
);

test("an answer that comes after another page was opened no longer counts", async () => {
  const late = Promise.withResolvers<Response>();
  const { result, goTo, pass } = await askWith(
    () => late.promise,
    () => json({ ok: true, active: false }),
  );
  await goTo("/app/chats");
  // Opening /app/chats has ended the effect that sent this question, so its answer must neither
  // replace the status nor start a timer.
  late.resolve(inSeat());
  await pass(60_000);
  expect(result.current).toEqual({ active: false });
});

const texts = (isAr: boolean) => STR[isAr ? "ar" : "en"] as StaffTexts;
/**
 * A field given as undefined still replaces the one in SWITCH, which is how the tests take out a
 * role or an end time.
 */
const showBanner = (given: Partial<OperatorSwitch> = {}, isAr = false) =>
  render(
    <SuperadminSessionBanner
      status={{ ...SWITCH, ...given }}
      isAr={isAr}
      t={texts(isAr)}
      recovering={false}
    />,
  );

// "auditor" has no text of its own and appears as it is. An empty clinic name drops the "in" part,
// and a missing role drops the dash.
test.each([
  [{}, false, "You are browsing as Dr. Zainab — subscription admin in Nakhla"],
  [{}, true, "أنت تتصفّح بهوية Dr. Zainab — مدير اشتراك في Nakhla"],
  [{ role: "auditor", clinicName: "" }, false, "You are browsing as Dr. Zainab — auditor"],
  [{ role: undefined }, false, "You are browsing as Dr. Zainab in Nakhla"],
])("the banner says in whose seat the operator is: %o", async (given, isAr, text) => {
  await showBanner(given, isAr);
  await expect.element(page.getByRole("status")).toMatchTextContent(text);
});

test("the chip shows name and role, and nothing without a name", async () => {
  const chip = (seatName?: string) => (
    <SuperadminIdentityChip {...SWITCH} seatName={seatName} isAr={false} t={texts(false)} />
  );
  const { container, rerender } = await render(chip("Dr. Zainab"));
  expect(container.textContent).toBe("Dr. Zainab · subscription admin");
  await rerender(chip());
  expect(container.textContent).toBe("");
});

test("the time left counts down to 0:00", async () => {
  await showBanner();
  const left = page.getByRole("timer");
  await expect.element(left).toMatchTextContent("expires in 1:30");
  await vi.advanceTimersByTimeAsync(1000);
  await expect.element(left).toMatchTextContent("1:29");
  // By now 121 of the 90 seconds have passed, and the time left stops at zero instead of going
  // negative.
  await vi.advanceTimersByTimeAsync(120_000);
  await expect.element(left).toMatchTextContent("0:00");
});

test("a device whose clock is an hour late shows the time that is really left", async () => {
  const HOUR = 60 * 60_000;
  const tellTime = (at: number) =>
    noteClinicTime(new Response(null, { headers: { date: new Date(at).toUTCString() } }));
  // The clinic's time is remembered beyond this test, so it is set back to the device's own.
  onTestFinished(() => tellTime(Date.now()));
  tellTime(START + HOUR);
  // Clinic time is START plus an hour, which leaves 90 seconds. Counted from the device's clock it
  // would be an hour more.
  await showBanner({ expiresAt: new Date(START + HOUR + 90_000).toISOString() });
  await expect.element(page.getByRole("timer")).toMatchTextContent("expires in 1:30");
});

// Undefined still renders the timer, whereas null would hide it. The missing date parses to NaN,
// which the countdown turns into 0.
test("without an end time the banner shows 0:00", async () => {
  await showBanner({ expiresAt: undefined });
  await expect.element(page.getByRole("timer")).toMatchTextContent("0:00");
});

test.each([
  ["agrees", () => json({ ok: true })],
  ["refuses", () => status(500)],
  ["is out of reach", noAnswer],
  ["never answers", never],
])("End impersonation leads to the console when the server %s", async (_how, answer) => {
  const log = scriptFetch(answer);
  // A stored lens has to exist, or the check that leaving clears it would prove nothing.
  storeLens("receptionist", "me");
  await showBanner();
  await page.getByRole("button", { name: "End impersonation" }).click();
  // As long as the banner waits for the exit request, so the case without any answer gets to the
  // console too.
  await vi.advanceTimersByTimeAsync(5000);
  // The set allows the exit to be sent more than once, but no other request.
  expect(new Set(lines(log))).toEqual(new Set(["POST /api/staff/superadmin/exit"]));
  expect(loadAnew.mock.calls).toEqual([["/app/superadmin"]]);
  expect(readStoredLens("me")).toBeNull();
});

test("End impersonation waits for what is still being saved at the clinic", async () => {
  const saving = Promise.withResolvers<Response>();
  const log = scriptFetch(({ url }) => (url.endsWith("/exit") ? json({ ok: true }) : saving.promise));
  // Not awaited, because it stays open until `saving` is resolved below.
  void apiFetch("/api/staff/patients/p1/baseline", { method: "PATCH" });
  await showBanner();
  await page.getByRole("button", { name: "End impersonation" }).click();
  // Well within the 5 seconds that leaving waits for open writes. After that limit the exit would
  // be sent anyway.
  await vi.advanceTimersByTimeAsync(1000);
  expect(lines(log)).toEqual(["PATCH /api/staff/patients/p1/baseline"]);
  saving.resolve(json({}));
  await vi.advanceTimersByTimeAsync(0);
  expect(lines(log).at(-1)).toBe("POST /api/staff/superadmin/exit");
});
