/*
 * Checks the card that gives a patient access to the portal, together with the chips in the
 * chart's head, in a real browser. `clinicWith` plays the clinic: it holds one account, and its
 * writes change what the next read returns. `open` renders both components in one chart, so a
 * change made in the card can be seen in the head. Tests replace single answers to make a call
 * fail, and read the state from the text on the page. That text is read without retrying, so a
 * wait for something visible comes first.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { PortalUser } from "../../../../data/records/portal.ts";
import type { Given } from "../../../workspace/staff-fixture.tsx";
import { PATIENT, renderInChart } from "../chart-fixture.tsx";
import { HeadChips } from "../header/HeadChips.tsx";
import { PortalAccessCard } from "./PortalAccessCard.tsx";

// Puts the browser's own clipboard back after the tests that replace `writeText`.
afterEach(() => vi.restoreAllMocks());

const ALI: PortalUser = { id: "u1", patientId: "p1", username: "ali482913", status: "active" };
/**
 * Taken from the page, since the address that the tests run under isn't fixed.
 */
const LINK = `${location.origin}/portal/login`;

/** The clinic's side: it has this account, and the test changes the answers. */
function clinicWith(account: PortalUser | null) {
  const clinic = { account };
  // Each write goes through here, so the stored account and the answer agree. The password is a
  // fixed word that a test can look for on the page.
  const saved = (user: PortalUser) => {
    clinic.account = user;
    return { user, password: "secret" };
  };
  // `satisfies` checks the functions against the clinic's type but keeps them as mocks, so tests
  // can still change their answers.
  return {
    getPortalUser: vi.fn(async () => clinic.account),
    issuePortalCredentials: vi.fn(async () => saved(ALI)),
    resetPortalPassword: vi.fn<ClinicData["resetPortalPassword"]>(async () => saved(ALI)),
    setPortalUserStatus: vi.fn(
      async (_id: string, status: PortalUser["status"]) => saved({ ...ALI, status }).user,
    ),
  } satisfies Partial<ClinicData>;
}

/**
 * `db` goes after what is given, so the clinic of the test wins.
 */
const open = (db: Partial<ClinicData>, given: Given = {}) =>
  renderInChart(
    <>
      <HeadChips patient={PATIENT} />
      <PortalAccessCard patientId="p1" />
    </>,
    { ...given, db },
  );

const button = (name: string) => page.getByRole("button", { name });
const access = page.getByRole("heading", { name: "App access" });
const handedOver = page.getByTestId("issued-username");
/**
 * The text as it is now, with label and hint joined without a space, as in "ActiveReady to sign
 * in".
 */
const status = () => document.querySelector("[data-portal-status]")?.textContent;

test("issuing access shows the username to hand over, in the chart's head too, and no password", async () => {
  await open(clinicWith(null));
  await expect.element(page.getByText("No app access yet")).toBeVisible();
  await button("Issue access").click();
  // The username is shown to hand over, while the password that came in the same answer must not
  // be. The check further down covers the whole page.
  await expect.element(handedOver).toMatchTextContent(ALI.username);
  await expect.element(access).toHaveFocus();
  await expect.element(page.getByText("Portal access issued")).toBeVisible();
  await expect.element(button(`Copy patient portal username: ${ALI.username}`)).toBeVisible();
  expect(status()).toBe("ActiveReady to sign in");
  expect(document.body.textContent).not.toContain("secret");

  // "Done" closes what was handed over, and the focus goes to the heading, as it does after
  // issuing, because the pressed button is gone.
  await button("Done").click();
  await expect.element(handedOver).not.toBeInTheDocument();
  await expect.element(access).toHaveFocus();
  await expect.element(page.getByText(LINK)).toBeVisible();
});

// Both accounts are suspended. The second also has a number that isn't certain, and must give that
// reason instead.
test.each([
  ["suspended", {}, "“Refresh sign-in” lets them in again"],
  ["shut out by a restore", { isNumberUnsure: true }, "two different phone numbers"],
])(
  "a patient who was %s isn't ready to sign in until the sign-in is refreshed, once for two presses",
  async (_, given, why) => {
    const db = clinicWith({ ...ALI, status: "suspended", ...given });
    await open(db);
    await expect.element(page.getByText("Suspended")).toBeVisible();
    expect(status()).toContain(why);
    expect(status()).not.toContain("Ready");
    // The element itself is clicked twice in a row, with no wait between. The locator's own click
    // would give the page time to react to the first press.
    const refresh = button("Refresh sign-in").element() as HTMLButtonElement;
    refresh.click();
    refresh.click();
    await expect.element(handedOver).toMatchTextContent(ALI.username);
    expect(status()).toBe("ActiveReady to sign in");
    expect(db.resetPortalPassword).toHaveBeenCalledOnce();
  },
);

test("suspending access takes two presses, and a failed one says so and leaves the patient in", async () => {
  const db = clinicWith(ALI);
  // Only the first attempt is rejected, before anything is stored, so the account is still active
  // when the test tries again.
  db.setPortalUserStatus.mockRejectedValueOnce(new Error("/api/staff/patients/p1/portal → 500"));
  await open(db);
  await button("Suspend access").click();
  // The first press only asks. Nothing may reach the clinic before the second.
  expect(db.setPortalUserStatus).not.toHaveBeenCalled();
  await button("Yes, sign them out").click();
  await expect.element(page.getByText("Could not suspend access")).toBeVisible();
  expect(status()).toBe("ActiveReady to sign in");
  await button("Suspend access").click();
  await button("Yes, sign them out").click();
  await expect.element(page.getByText("Suspended")).toBeVisible();
  // The call names the patient, "p1", not the account, "u1".
  expect(db.setPortalUserStatus).toHaveBeenLastCalledWith("p1", "suspended");
  expect(button("Suspend access").query()).toBeNull();
  expect(handedOver.query()).toBeNull();
});

test("a patient without a phone number isn't ready to sign in", async () => {
  // The account is active, yet without a phone number in the file the card may not call it ready.
  await open({ ...clinicWith(ALI), getPatient: async () => ({ ...PATIENT, mobilePhone: "" }) });
  await expect.element(page.getByText("their file has no phone number")).toBeVisible();
  expect(status()).not.toContain("Ready");
});

test("the link leads to the clinic's own address, and a clinic whose patients have none is told so", async () => {
  const copied = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  // With an address in the session the link starts there and not at the page's own origin.
  const { unmount } = await open(clinicWith(ALI), { session: { portalUrl: "https://second.example" } });
  // The head is rendered before the card, so the last match is the button in the card.
  await button("Copy").last().click();
  expect(copied).toHaveBeenCalledWith(`https://second.example/portal/login\nUsername: ${ALI.username}`);
  // Two charts on one page would make the locators below match twice.
  await unmount();

  await open(clinicWith(null), { session: { portalUrl: null } });
  const told = page.getByText("Patients can’t sign in yet: your clinic has no web address of its own.");
  await expect.element(told).toBeVisible();
  // Access can be issued even without an address. The notice stays, and no link to the login is
  // shown anywhere.
  await button("Issue access").click();
  await expect.element(handedOver).toBeVisible();
  await expect.element(told).toBeVisible();
  expect(status()).not.toContain("Ready");
  expect(document.body.textContent).not.toContain("/portal/login");
});

// Two ways to fail: an answer of null, which doesn't throw, and a request that is rejected. Both
// must end in the same message.
test.each<[string, ClinicData["resetPortalPassword"]]>([
  ["has no account", async () => null],
  ["gives no answer", () => Promise.reject(new TypeError("Failed to fetch"))],
])("a refresh that fails because the clinic %s is told, and hands nothing over", async (_why, answer) => {
  const db = clinicWith(ALI);
  db.resetPortalPassword.mockImplementation(answer);
  await open(db);
  await button("Refresh sign-in").click();
  await expect.element(page.getByText("Could not refresh the sign-in — please try again")).toBeVisible();
  // The button works again after the failure, so the person can retry.
  await expect.element(button("Refresh sign-in")).toBeEnabled();
  expect(handedOver.query()).toBeNull();
});

test("access that could not be read is never shown as no access", async () => {
  const db = clinicWith(ALI);
  // Fails on every read until the test sets another answer, so a second read before the press
  // can't hide the message.
  db.getPortalUser.mockRejectedValue(new Error("/api/staff/patients/p1/portal → 500"));
  await open(db);
  await expect.element(page.getByText("Could not load this patient’s app access")).toBeVisible();
  // Offering to issue access here would suggest that the patient has none, though the account
  // exists.
  expect(button("Issue access").query()).toBeNull();
  db.getPortalUser.mockResolvedValue(ALI);
  await button("Try again").click();
  await expect.element(button("Refresh sign-in")).toBeVisible();
});

test("link and username are copied together, and shown when the browser copies nothing", async () => {
  const copied = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  await open(clinicWith(ALI));
  await button("Copy").last().click();
  expect(copied).toHaveBeenCalledWith(`${LINK}\nUsername: ${ALI.username}`);
  await expect.element(page.getByText("Link + username copied")).toBeVisible();
  // The browser may refuse the clipboard. The link then has to appear in the message, where it can
  // be copied by hand.
  copied.mockRejectedValue(new DOMException("no", "NotAllowedError"));
  await button("Copy").last().click();
  await expect.element(page.getByRole("status").getByText(LINK)).toBeVisible();
});

test("of a file that only this device has, nothing is asked of the clinic", async () => {
  const db = clinicWith(null);
  const getOpenQueryCount = vi.fn(async () => 0);
  // Rendered without `open`, which is bound to the patient "p1".
  await renderInChart(<PortalAccessCard patientId="pending:1" />, { db: { ...db, getOpenQueryCount } });
  // Waits for the card's text first, so that the two checks below don't pass merely because
  // nothing has run yet.
  await expect.element(page.getByText("is on this device only")).toBeVisible();
  expect(db.getPortalUser).not.toHaveBeenCalled();
  expect(getOpenQueryCount).not.toHaveBeenCalled();
});

test("questions that wait for an answer lead into the chat with this patient", async () => {
  const { history } = await open({ ...clinicWith(null), getOpenQueryCount: async () => 3 });
  await expect.element(access).toBeVisible();
  await expect.element(page.getByText("3 open")).toBeVisible();
  await button("Open chat").click();
  // The last entry of the history shows where the press led: the chat, with this patient chosen.
  expect(history?.at(-1)).toBe("/app/chats?patient=p1");
});
