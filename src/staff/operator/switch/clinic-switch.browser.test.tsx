/*
 * Runs the operator's console in a browser against the fixture's platform and checks what is
 * shown, which writes were sent and whether the app was told to load anew. A test replaces single
 * answers in `platform.answers`, keyed by method and path, before the press that needs them.
 * Navigation is mocked, so the page under test stays and the calls can be compared. Where an
 * answer is held back by a promise, the test acts while the switch is still under way.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { json, status } from "../../../data/requests/fetch-fixture.ts";
import { secondClick } from "../../../kit/press-fixture.ts";
import { useOperatorSwitch } from "../../workspace/operator-session/use-operator-switch.ts";
import { readStoredLens, storeLens } from "../../workspace/staff-lens.ts";
import { button, chooseClinic, operatorFixture, renderConsole } from "../operator-fixture.tsx";

/**
 * Vitest moves `vi.mock` above the imports, so whatever its factories name has to be hoisted too;
 * an ordinary constant wouldn't be initialised yet.
 */
const [loadAnew, openExternalUrl] = vi.hoisted(() => [vi.fn(), vi.fn()]);
const isInstalledWebApp = vi.hoisted(() => vi.fn(() => false));
vi.mock("../../../shell/auth/load-anew.ts", () => ({ loadAnew }));
// The rest of the bridge stays real; the two functions replaced are those on which opening the
// portal depends.
vi.mock("../../../shell/bridges/phone-shell.ts", async (original) => ({
  ...(await original()),
  ...{ openExternalUrl, isInstalledWebApp },
}));

// Empties the recorded calls but keeps the implementations, so `isInstalledWebApp` goes on
// answering false. The tests compare whole lists of calls and would otherwise see those of the
// test before.
beforeEach(() => vi.clearAllMocks());
afterEach(() => vi.unstubAllGlobals());

const asPatient = () => button("Enter as a patient");
const endButton = () => button("End impersonation");
/**
 * Rejects as `fetch` does without a response, so there is no status that tells whether the switch
 * was made.
 */
const noAnswer = () => Promise.reject(new TypeError("Failed to fetch"));
const exits = ({ writes }: ReturnType<typeof operatorFixture>) =>
  writes.filter(([request]) => request === "POST /exit").length;

/** A platform on which clinic A is open in the console. */
async function openClinicA(given: Parameters<typeof renderConsole>[0] = {}) {
  const platform = operatorFixture();
  const view = await renderConsole(given);
  await chooseClinic("A");
  await expect.element(asPatient()).toBeVisible();
  return { platform, ...view };
}

test("the operator enters a clinic for as long as they chose, and the whole app starts again", async () => {
  const { platform } = await openClinicA();
  // Stored beforehand, so that the null at the end proves that entering cleared it.
  storeLens("receptionist", "me");
  const answer = Promise.withResolvers<Response>();
  platform.answers["POST /switch"] = () => answer.promise;
  await button("120 min").click();
  await button("Enter as a dentist").click();
  await expect.element(button("…")).toBeDisabled();
  await expect.element(button("Enter as reception")).toBeDisabled();
  answer.resolve(json({ ok: true }));
  await expect.poll(() => loadAnew.mock.calls).toEqual([["/app"]]);
  // `enter` returns after `loadAnew` without resetting `pending`. As the mock doesn't leave the
  // page, the label can still be seen here.
  await expect.element(button("…")).toBeVisible();
  expect(platform.writes).toEqual([["POST /switch", { clinicId: "A", role: "clinician", minutes: 120 }]]);
  expect(readStoredLens("me")).toBeNull();
});

// Just two codes have texts of their own. Everything else falls to the general one, so a 500 and a
// lost connection read alike.
test.each([
  [() => json({ error: "no_seat" }, 409), "No matching seat in this clinic."],
  [() => json({ error: "seat_banned" }, 409), "That identity is banned — it can’t be assumed."],
  [() => status(500), "Could not switch — try again."],
  [noAnswer, "Could not switch — try again."],
])("a switch that wasn't made says why, and can be tried again", async (answer, text) => {
  const { platform } = await openClinicA();
  platform.answers["POST /switch"] = answer;
  await button("Enter as reception").click();
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(button("Enter as reception")).toBeEnabled();
  expect(loadAnew).not.toHaveBeenCalled();
});

test.each([
  ["lost again", noAnswer],
  ["a refusal, because the operator has the seat already", () => json({ error: "forbidden" }, 403)],
])("a switch whose answer was lost is told as made, when the next answer is %s", async (_what, second) => {
  const { platform } = await openClinicA();
  // The request is repeated by itself after a lost answer, so one press uses up both entries.
  const answers = [noAnswer, second];
  platform.answers["POST /switch"] = () => (answers.shift() ?? noAnswer)();
  // Clinic and role must both match what was wanted; then `takeSeat` drops the error and `enter`
  // goes on as after a plain success.
  platform.answers["GET /status"] = () => json({ ok: true, active: true, role: "sub_admin", clinicId: "A" });
  await button("Enter as subscription admin").click();
  await expect.poll(() => loadAnew.mock.calls).toEqual([["/app"]]);
});

test("a patient's portal opens from the console, as often as wanted, until the operator ends it", async () => {
  const { platform } = await openClinicA();
  await asPatient().click();
  const open = button("Open the patient app");
  await open.click();
  await expect.poll(() => openExternalUrl.mock.calls).toEqual([["/portal"]]);
  // Opening fails while the status still reports the patient's seat, so the preview must survive
  // and its end button stay.
  platform.answers["POST /enter-portal"] = () => status(500);
  platform.answers["GET /status"] = () => json({ ok: true, active: true, role: "patient", clinicId: "A" });
  await open.click();
  await expect.element(page.getByText("Could not open the patient app.")).toBeVisible();
  // A failed exit keeps the preview, which leaves the button there for the second try.
  platform.answers["POST /exit"] = () => status(500);
  await endButton().click();
  await expect.element(page.getByText("Could not end the session — try again")).toBeVisible();
  // A 204 may not carry a body; the constructor throws if it is given one.
  platform.answers["POST /exit"] = () => new Response(null, { status: 204 });
  await endButton().click();
  await expect.element(asPatient()).toBeEnabled();
});

test("a double click begins a look at a portal without ending it, and ends it without entering the clinic", async () => {
  const { platform } = await openClinicA();
  await asPatient().click();
  await expect.element(endButton()).toBeEnabled();
  secondClick(endButton());
  await endButton().click();
  await expect.element(button("Enter as reception")).toBeEnabled();
  secondClick(button("Enter as reception"));
  await button("120 min").click();
  // A second click that reached the button now in that place would show as an early exit or as
  // another switch.
  expect(platform.writes.map(([request]) => request)).toEqual(["POST /switch", "POST /exit"]);
});

test.each(["come back", "try to open the portal again"])(
  "when a look at a portal has ended there or run out, the operator finds the ways to enter as they %s",
  async (how) => {
    const { platform } = await openClinicA();
    await asPatient().click();
    await expect.element(endButton()).toBeVisible();
    // Both ways lead to `reviewPreview`, which drops the preview only when the platform clearly
    // denies the seat. An unknown state would keep it.
    platform.answers["POST /enter-portal"] = () => json({ error: "no_patient_switch" }, 409);
    if (how === "come back") window.dispatchEvent(new Event("focus"));
    else await button("Open the patient app").click();
    await expect.element(asPatient()).toBeEnabled();
  },
);

test("an installed app, whose browser wouldn't get the look at the portal, says so", async () => {
  // Holds for a single call, which the check in `openPortal` uses up.
  isInstalledWebApp.mockReturnValueOnce(true);
  const { platform } = await openClinicA();
  await asPatient().click();
  await button("Open the patient app").click();
  await expect.element(page.getByText("Could not open the patient app.")).toBeVisible();
  // The check throws before `enterPortal`, so no request for the portal goes out.
  expect(platform.writes.map(([request]) => request)).toEqual(["POST /switch"]);
});

test("whatever takes the preview's buttons away ends the preview; if that fails, they stay", async () => {
  const { platform } = await openClinicA();
  // From clinic A, the first round chooses another clinic and the second chooses A itself again.
  for (const next of ["B", "A"]) {
    await asPatient().click();
    await expect.element(endButton()).toBeVisible();
    platform.answers["POST /exit"] = () => status(500);
    await chooseClinic(next);
    await expect.element(page.getByText("Could not end the session — try again")).toBeVisible();
    await expect.element(endButton()).toBeEnabled();
    // Without an entry of the test's own, the fixture's answer applies again and the exit
    // succeeds.
    delete platform.answers["POST /exit"];
    // Forgets the failed exit, so the count below covers the second attempt alone.
    platform.writes.length = 0;
    await chooseClinic(next);
    await expect.element(endButton()).not.toBeInTheDocument();
    expect(exits(platform)).toBe(1);
    if (next === "B") await chooseClinic("A");
  }
});

test.each(["another clinic is chosen", "the console is left"])(
  "a switch that is made after %s is ended at once",
  async (meanwhile) => {
    const { platform, show } = await openClinicA();
    const answer = Promise.withResolvers<Response>();
    platform.answers["POST /switch"] = () => answer.promise;
    // For the patient's seat `enter` compares the clinic chosen now with the one it asked for. For
    // the other seats it matters only whether the console is still there, hence the dentist in
    // that case.
    const isLeft = meanwhile === "the console is left";
    // Whoever has left the console doesn't find themselves in another seat, either.
    await (isLeft ? button("Enter as a dentist") : asPatient()).click();
    await (isLeft ? show(<p>Home</p>) : chooseClinic("B"));
    answer.resolve(json({ ok: true }));
    await expect.poll(() => exits(platform)).toBe(1);
    expect(loadAnew).not.toHaveBeenCalled();
    // Reads the page once instead of waiting, since the preview must never have been set.
    expect(endButton().elements()).toEqual([]);
  },
);

function Home() {
  useOperatorSwitch("/app");
  return <p>Home</p>;
}

test("a switch that was made after the console was left, and couldn't be ended, shows", async () => {
  const { platform, show } = await openClinicA();
  const answer = Promise.withResolvers<Response>();
  platform.answers["POST /switch"] = () => answer.promise;
  // `enter` swallows this failure and has the switch read again. That reading finds the seat
  // active, and `useOperatorSwitch` in `Home` loads the app anew.
  platform.answers["POST /exit"] = () => status(500);
  await button("Enter as a dentist").click();
  await show(<Home />);
  await expect.element(page.getByText("Home")).toBeVisible();
  platform.answers["GET /status"] = () => json({ ok: true, active: true, role: "clinician" });
  answer.resolve(json({ ok: true }));
  await expect.poll(() => loadAnew.mock.calls).toEqual([["/app"]]);
});

test("without a patient who can sign in, only the patient's button is off", async () => {
  const platform = operatorFixture();
  // Set before rendering, so the console's first read gets it. The staff list is empty as well,
  // yet the dentist's button has to stay on.
  platform.roster = { staff: [], patients: [] };
  await renderConsole();
  await chooseClinic("A");
  await expect.element(asPatient()).toBeDisabled();
  await expect.element(button("Enter as a dentist")).toBeEnabled();
});
