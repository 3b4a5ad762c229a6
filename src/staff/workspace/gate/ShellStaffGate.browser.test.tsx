/*
 * Mounts the staff gate in a browser and checks who gets to see the workspace, and when it closes
 * or changes hands. `passStaffGate` is replaced to decide the outcome and `getSession` to decide
 * whose name appears; `open` renders the gate in a router that keeps its paths in memory. The
 * tests then read the page, the gate's state and the list of paths. Sign-in, browser storage and
 * the loaded texts are shared between tests, so the hooks and some tests put them back.
 */
import { Fragment } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { ALLERGY_OFF_PREFIX } from "../../../data/allergy-off.ts";
import { signIn } from "../../../data/offline/device/device-fixture.ts";
import { writeScope } from "../../../data/offline/scope.ts";
import type { StaffSession } from "../../../data/records/session.ts";
import { documentCookies } from "../../../data/requests/cookie-store.ts";
import { dropHeldSession } from "../../../data/requests/held-session.ts";
import { loadFrameTexts, STR } from "../dictionary/dictionary.ts";
import { useArrivingStaff } from "../staff-context.tsx";
import { SESSION } from "../staff-fixture.tsx";
import { ShellStaffGate } from "./ShellStaffGate.tsx";
import type { GateOutcome } from "./staff-gate.ts";

/**
 * `vi.mock` is moved above the imports, so a function used in its factory has to be hoisted as
 * well.
 */
const passStaffGate = vi.hoisted(() => vi.fn<() => Promise<GateOutcome>>());
// Only the check itself is replaced; the rest of the module stays real.
vi.mock("./staff-gate.ts", async (original) => ({ ...(await original()), passStaffGate }));
// The real functions keep working but can be overridden, which the tests about missing texts do
// with `loadFrameTexts`.
vi.mock("../dictionary/dictionary.ts", { spy: true });

const getSession = vi.hoisted(() => vi.fn<() => Promise<StaffSession>>());
// The object is made once, outside `getClinicData`, so repeated calls return the same one, and
// effects that depend on it don't run again for that reason.
vi.mock("../../../data/clinic-data/clinic-data.ts", () => {
  const db = { getSession, getNotifications: async () => [], getGlyphCategories: async () => [] };
  return { getClinicData: () => db };
});
/**
 * Changes the name alone; everything else of the session stays as in the fixture.
 */
const answerAs = (fullName: string) =>
  getSession.mockResolvedValue({ ...SESSION, clinician: { ...SESSION.clinician, fullName } });

// The person signed in on the device and the one in the clinic's answer are set separately. A test
// that changes hands has to change both.
beforeEach(() => {
  signIn("zainab");
  passStaffGate.mockReset().mockResolvedValue({ state: "enter" });
  answerAs("Zainab Karim");
});
// Real timers come back even when a test fails while they are faked. Overrides, the held session
// and stored values go too, so that the next test starts with none of them.
afterEach(() => {
  vi.useRealTimers();
  vi.mocked(loadFrameTexts).mockReset();
  dropHeldSession(documentCookies);
  localStorage.clear();
});

/**
 * The heading shows whose session the workspace has. React doesn't control the input, so typed
 * text stays for as long as the element does; an empty one later means that the workspace was
 * built anew.
 */
const WhoIsIn = () => (
  <>
    <h1>{useArrivingStaff().session?.clinician.fullName}</h1>
    <input aria-label="Note" />
  </>
);

async function open() {
  // `record` keeps the visited paths in `history`, starting with /app/chats.
  const { hook, history } = memoryLocation({ path: "/app/chats", record: true });
  const { container, unmount } = await render(
    <Router hook={hook}>
      <ShellStaffGate layout={Fragment}>
        <WhoIsIn />
      </ShellStaffGate>
    </Router>,
  );
  // Reads the page at each call, so a test sees the state of that moment and not the one at
  // opening.
  const state = () => container.querySelector("[data-shell-gate]")?.getAttribute("data-shell-gate");
  return { history, state, unmount };
}

test.each(["enter", "enter-undetermined"] as const)(
  "the workspace shows when the gate says %s",
  async (state) => {
    // The answer is held back so that the state "checking" can be seen before the workspace
    // appears.
    const answer = Promise.withResolvers<GateOutcome>();
    passStaffGate.mockReturnValue(answer.promise);
    const gate = await open();
    expect(gate.state()).toBe("checking");
    await expect.element(page.getByRole("status", { name: /Loading/ })).toBeVisible();
    answer.resolve({ state });
    await expect.element(page.getByRole("heading")).toMatchTextContent("Zainab Karim");
    expect(gate.state()).toBe(state);
    // Entering must not navigate: the starting path is still the only one.
    expect(gate.history).toEqual(["/app/chats"]);
  },
);

test("staff pages ask the browser to keep their data when it is short of room", async () => {
  // The browser's real permission could differ from one machine to another, so both answers are
  // fixed.
  vi.spyOn(navigator.storage, "persisted").mockResolvedValue(false);
  const keep = vi.spyOn(navigator.storage, "persist").mockResolvedValue(true);
  await open();
  await expect.poll(() => keep).toHaveBeenCalledOnce();
});

test("a person without access is led to the sign-in, even when the texts don't load", async () => {
  // These texts never arrive, so the test passes only if leaving doesn't wait for them.
  vi.mocked(loadFrameTexts).mockReturnValue(new Promise(() => {}));
  passStaffGate.mockResolvedValue({ state: "leaving", to: "/login?reason=no-access" });
  const { history, state } = await open();
  // The list holds the sign-in alone, without /app/chats. The path was replaced, so the Back
  // button doesn't lead into the closed workspace.
  await expect.poll(() => history).toEqual(["/login?reason=no-access"]);
  expect(state()).toBe("leaving");
});

test("what the sign-in service answers late still closes the workspace", async () => {
  const last = Promise.withResolvers<GateOutcome>();
  // The person enters on the first answer, while `last` is still open. When it turns out to be
  // "leaving", the gate has to act on it although the workspace is already shown.
  passStaffGate.mockResolvedValue({ state: "enter-undetermined", last: last.promise });
  const { history, state } = await open();
  await expect.element(page.getByRole("heading")).toMatchTextContent("Zainab Karim");
  last.resolve({ state: "leaving", to: "/login?reason=no-access" });
  await expect.poll(() => history).toEqual(["/login?reason=no-access"]);
  expect(state()).toBe("leaving");
});

test("a person who opens another page during the check stays there", async () => {
  const answer = Promise.withResolvers<GateOutcome>();
  passStaffGate.mockReturnValue(answer.promise);
  const { history, unmount } = await open();
  // The gate is gone before its answer comes, as when somebody moves on during the check.
  await unmount();
  answer.resolve({ state: "leaving", to: "/login" });
  // Gives the late answer a turn to take effect. Without this wait, the path would be compared
  // before a wrong navigation could happen.
  await new Promise((done) => setTimeout(done));
  expect(history).toEqual(["/app/chats"]);
});

test("when another person has signed in, an open page becomes theirs as soon as it is looked at", async () => {
  await open();
  await expect.element(page.getByRole("heading")).toMatchTextContent("Zainab Karim");
  // The person is still the same, so looking at the page again must not repeat the check.
  window.dispatchEvent(new Event("focus"));
  expect(passStaffGate).toHaveBeenCalledOnce();

  signIn("rand");
  answerAs("Rand Al-Azzawi");
  window.dispatchEvent(new Event("focus"));
  await expect.element(page.getByRole("heading")).toMatchTextContent("Rand Al-Azzawi");
  // One check at opening and one for the new person; the focus in between added none.
  expect(passStaffGate).toHaveBeenCalledTimes(2);
});

test("when another person signs in in another window, this one becomes theirs without being looked at", async () => {
  await open();
  await expect.element(page.getByRole("heading")).toMatchTextContent("Zainab Karim");
  // The note and the stored entry belong to Zainab. Both must be gone when Rand gets the page.
  await page.getByLabelText("Note").fill("Call Noor");
  sessionStorage.setItem("dc_rebook_b1", "Noor");
  signIn("rand");
  answerAs("Rand Al-Azzawi");
  writeScope("c1", "rand");
  // A browser sends this event only to the other windows, never to the one that wrote the value,
  // so the test sends it itself. It comes after the new scope and session are in place, because
  // the gate reads them in response.
  window.dispatchEvent(new StorageEvent("storage", { key: "tvr.offline.scope" }));
  await expect.element(page.getByRole("heading")).toMatchTextContent("Rand Al-Azzawi");
  // The new name alone could come from a mere redraw. The empty field shows that the old workspace
  // was taken down.
  await expect.element(page.getByLabelText("Note")).toHaveValue("");
  expect({ ...sessionStorage }).toEqual({});
});

test.each([
  ["can't be fetched", async () => false],
  ["never come", () => new Promise<boolean>(() => {})],
])("when the texts %s, a notice in the person's language offers to try again", async (_, load) => {
  // Has to come before `open`, or the timers that the gate starts would run on real time.
  vi.useFakeTimers();
  localStorage.setItem("dc_lang", "en");
  // Texts that are loaded already would make fetching them needless. They are taken out of the
  // shared dictionary and put back at the end for the tests that follow.
  const texts = STR.en;
  delete STR.en;
  vi.mocked(loadFrameTexts).mockImplementation(load);
  await open();
  // Fifteen seconds pass at once, enough for the gate to give up on texts that never come.
  await vi.advanceTimersByTimeAsync(15_000);
  // The checks below repeat until they succeed and need a running clock for that.
  vi.useRealTimers();
  await expect.element(page.getByRole("heading", { name: "You are offline" })).toBeVisible();
  await expect.element(page.getByRole("button", { name: "Try again" })).toBeVisible();
  STR.en = texts;
});

// The last test, because for 20 seconds afterwards the page takes every lost session for a part of the sign-out.
test("when the person signs out in another window, this one closes at once and stays closed for them", async () => {
  // The device must have a scope first, so that its removal below means a sign-out.
  writeScope("c1", "zainab");
  const { history, state } = await open();
  await expect.element(page.getByRole("heading")).toMatchTextContent("Zainab Karim");
  await page.getByLabelText("Note").fill("Call Noor");
  sessionStorage.setItem(`${ALLERGY_OFF_PREFIX}p1`, "Ibuprofen");

  // The session ends a moment later, after the device has been cleared.
  const key = "tvr.offline.scope";
  localStorage.removeItem(key);
  // A `newValue` of null says that the key was removed. That is how this window tells a sign-out
  // from a change of person.
  window.dispatchEvent(new StorageEvent("storage", { key, newValue: null }));
  await expect.poll(() => history.at(-1)).toBe("/go");
  expect(state()).toBe("leaving");
  // Name, note and stored entries must all be gone, since the next person at this device could
  // otherwise read them.
  await expect.element(page.getByRole("heading")).not.toBeInTheDocument();
  await expect.element(page.getByLabelText("Note")).not.toBeInTheDocument();
  expect({ ...sessionStorage }).toEqual({});
});
