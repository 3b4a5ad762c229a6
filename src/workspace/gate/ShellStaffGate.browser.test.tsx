/*
 * Renders the staff gate in a real browser and checks who gets in, who is sent to which sign-in
 * address, and who stays on the page with a way to try again. The backend client and `fetch` are
 * mocks, set anew before each test to the answers for a person with a seat at a clinic. A case
 * then replaces only the answers it is about, and has to do so before `open` renders the gate. The
 * router works on an address in memory, and its history shows whether somebody was sent away.
 */
import { Fragment } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { clearDevice } from "../../data/offline/device/device-fixture.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { dropHeldSession, holdSession } from "../../data/requests/held-session.ts";
import { sessionFixture } from "../../data/requests/session-fixture.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useArrivingStaff } from "../staff-context.tsx";
import { ShellStaffGate } from "./ShellStaffGate.tsx";

/**
 * Vitest moves `vi.mock` above the imports, so the object that its factory returns has to be
 * hoisted too.
 */
const backend = vi.hoisted(() => ({ readSession: vi.fn(), readUser: vi.fn() }));
vi.mock("../../data/requests/hosted-client.ts", () => ({ getBackendClient: () => backend }));

const api = vi.fn<typeof fetch>();
const ok = (data: unknown) => ({ data, error: null });
/**
 * Has no `status`, so `isRefusal` in the gate takes it for a service out of reach and not for a
 * no.
 */
const unreached = {
  data: null,
  error: { __isAuthError: true, name: "AuthRetryableFetchError", message: "" },
};
/**
 * The verified factor is what makes the second step a condition for this account.
 */
const user = { id: "u", factors: [{ id: "app", factor_type: "totp", status: "verified" }] };
/**
 * The Arabic name is empty, so the heading is expected to read "Zainab Karim" on the Arabic page
 * as well.
 */
const session = {
  clinic: { name: "Nakhla Dental", nameAr: "عيادة النخلة", initial: "N", initialAr: "ن" },
  clinician: { fullName: "Zainab Karim", fullNameAr: "" },
  role: "receptionist",
};

beforeEach(async () => {
  await clearDevice();
  document.documentElement.lang = "ar";
  // Only the middle part of the token is filled in: its payload, in base64, says `aal2`, the level
  // reached with a second factor.
  backend.readSession.mockResolvedValue(ok({ access_token: `.${btoa('{"aal":"aal2"}')}.`, user }));
  backend.readUser.mockResolvedValue(ok(user));
  // Builds a new `Response` for each call, because a body can be read only once.
  api.mockImplementation(async () => Response.json(session));
  vi.stubGlobal("fetch", api);
});

afterEach(() => {
  vi.unstubAllGlobals();
  localStorage.clear();
  // The session held in the cookies outlives a test, and the next one would begin with somebody
  // else signed in.
  dropHeldSession(documentCookies);
});

/**
 * Renders nothing until there is a session, so a heading on the page means that the person got in.
 */
function WhoIsIn() {
  const { session, isAr } = useArrivingStaff();
  return session && <h1>{inLanguage(session.clinician.fullName, session.clinician.fullNameAr, isAr)}</h1>;
}

/**
 * `record` keeps the list of addresses. A replaced address takes the place of the last entry, so a
 * redirect leaves one entry and a push would leave two. `Fragment` keeps the real staff layout out
 * of the test.
 */
async function open() {
  const location = memoryLocation({ path: "/app/chats", record: true });
  const { unmount } = await render(
    <Router hook={location.hook}>
      <ShellStaffGate layout={Fragment}>
        <WhoIsIn />
      </ShellStaffGate>
    </Router>,
  );
  return { history: location.history, unmount };
}

test("says who is signed in, where and as what, in the language in use", async () => {
  await open();
  await expect.element(page.getByRole("heading")).toHaveTextContent("Zainab Karim");
  await expect.element(page.getByText("الاستقبال · عيادة النخلة")).toBeVisible();
  await page.getByRole("button", { name: "English" }).click();
  await expect.element(page.getByText("Receptionist · Nakhla Dental")).toBeVisible();
});

test.each([
  ["without a session", () => backend.readSession.mockResolvedValue(ok(null)), "/login"],
  ["whose account is gone", () => backend.readUser.mockResolvedValue(ok(null)), "/login"],
  [
    "who has not passed the second factor",
    () => backend.readSession.mockResolvedValue(ok({ access_token: "" })),
    "/login?reason=mfa-required",
  ],
  [
    "who cuts the network in place of the second factor",
    () => {
      // The token is empty and the user can't be asked for. Being offline must not open a way
      // round the second factor, so this ends at the sign-in page and not behind the gate.
      backend.readSession.mockResolvedValue(ok({ access_token: "", user }));
      backend.readUser.mockResolvedValue(unreached);
    },
    "/login?reason=mfa-required",
  ],
  [
    "without a seat at a clinic",
    () => api.mockImplementation(async () => Response.json({}, { status: 403 })),
    "/login?reason=no-access",
  ],
])("somebody %s is sent to sign in", async (_who, given, to) => {
  given();
  const { history } = await open();
  // The whole history is compared: `/app/chats` must be gone from it, or Back would lead to the
  // page that was just refused.
  await expect.poll(() => history).toEqual([to]);
});

test("a page left open for one person is the next one's when it is looked at again", async () => {
  await open();
  await expect.element(page.getByRole("heading")).toHaveTextContent("Zainab Karim");
  api.mockImplementation(async () =>
    Response.json({ ...session, clinician: { fullName: "Rand Al-Azzawi" } }),
  );
  // Forgets the calls made while opening but keeps the answers, so the next expectation counts
  // only what the focus causes.
  backend.readSession.mockClear();
  window.dispatchEvent(new Event("focus"));
  // Listeners have run by the time `dispatchEvent` returns. The person is still the one noted on
  // entry, so nothing is asked again.
  expect(backend.readSession).not.toHaveBeenCalled();

  // Another session in the cookies is what the gate compares on focus. It differs from the one
  // noted on entry, so the gate closes and checks anew.
  holdSession(documentCookies, sessionFixture("next"));
  window.dispatchEvent(new Event("focus"));
  await expect.element(page.getByRole("heading")).toHaveTextContent("Rand Al-Azzawi");
});

test("somebody who goes elsewhere while his session is read stays there", async () => {
  // A placeholder until the mock hands over the `resolve` of its promise, which lets the test
  // answer after the unmount.
  let answer = (_: unknown) => {};
  backend.readSession.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const { history, unmount } = await open();
  await unmount();
  answer(ok(null));
  // Lets the promise callbacks that are still waiting run first. Without it the history would be
  // compared before a late redirect could show.
  await new Promise((done) => setTimeout(done));
  expect(history).toEqual(["/app/chats"]);
});

test.each([
  ["the sign-in service", () => backend.readSession.mockResolvedValue(unreached), "لا يوجد اتصال"],
  [
    "anybody",
    () => {
      backend.readUser.mockResolvedValue(unreached);
      api.mockRejectedValue(new TypeError("no network"));
    },
    "لا يوجد اتصال",
  ],
  ["the clinic", () => api.mockRejectedValue(new TypeError("no network")), "لا يوجد اتصال"],
  ["the clinic in time", () => api.mockRejectedValue(new DOMException("", "TimeoutError")), "لا يوجد اتصال"],
  [
    "a clinic in trouble",
    () => api.mockImplementation(async () => new Response("", { status: 500 })),
    "تعذّر فتح مساحة العمل",
  ],
])("when %s does not answer, the person stays and can try again", async (_what, given, title) => {
  given();
  const { history } = await open();
  await expect.element(page.getByRole("alert")).toHaveTextContent(title);
  // A failure to reach somebody is no refusal, so the address stays as it was.
  expect(history).toEqual(["/app/chats"]);

  // Any of the three answers may have been replaced by the case, so all are put right before the
  // retry.
  backend.readSession.mockResolvedValue(ok({ access_token: `.${btoa('{"aal":"aal2"}')}.`, user }));
  backend.readUser.mockResolvedValue(ok(user));
  api.mockImplementation(async () => Response.json(session));
  await page.getByRole("button", { name: "إعادة المحاولة" }).click();
  await expect.element(page.getByRole("heading")).toHaveTextContent("Zainab Karim");
});
