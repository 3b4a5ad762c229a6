/*
 * Renders GoogleSignIn in a real browser, with the backend client replaced by one whose startOAuth
 * is a mock, and checks the button, the message, the cookie with the next path and the pending
 * mark. beforeEach gives the mock an answer that succeeds; a test that wants a failure replaces it
 * before the button is pressed. Without a phone double the component takes the web path, and
 * installPhone has to run before rendering to get the phone path. The cookie, the mock and the
 * double outlive a test, so afterEach clears them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { installPhone, type PhoneOptions } from "../../../doubles/phone.ts";
import { GoogleSignIn } from "./GoogleSignIn.tsx";
import {
  GOOGLE_NATIVE_REDIRECT,
  isGooglePending,
  keepNextPath,
  signalGoogleNativeFailure,
} from "./google-return.ts";
import { LOGIN_COPY } from "./login-copy.ts";

const startOAuth = vi.hoisted(() => vi.fn());
vi.mock("../../data/requests/hosted-client.ts", () => ({ getBackendClient: () => ({ startOAuth }) }));

const en = LOGIN_COPY.en;
const provider = "https://provider.example/authorize";
/** The client's answer when the browser throws this. */
const unstarted = (name: string) => {
  // The text of a DOMException begins with its name. "QuotaExceededError" is the one name that
  // useGoogleSignIn looks for, and it gives "deviceFull"; "SecurityError" or "TypeError" ends as
  // "refused".
  const message = String(new DOMException("", name));
  return { data: null, error: { status: 0, code: "sign_in_not_started", message } };
};
const button = () => page.getByRole("button");
const alert = () => page.getByRole("alert");

beforeEach(() => {
  startOAuth.mockResolvedValue({ data: { url: provider }, error: null });
});

afterEach(() => {
  // This also takes away the answer of startOAuth, which is why it is set before each test and not
  // once.
  vi.resetAllMocks();
  keepNextPath(null);
  delete window.TavrinPhone;
});

async function press(nextPath: string | null = null) {
  await render(<GoogleSignIn t={en} nextPath={nextPath} />);
  await button().click();
}

test("in a browser the page itself leads to Google, and the path to open afterwards is kept", async () => {
  await press("/app/profiles?id=p1");
  await expect.element(button()).toMatchTextContent(en.googleBusy);
  await expect.element(button()).toBeDisabled();
  expect(startOAuth).toHaveBeenCalledExactlyOnceWith("google", `${location.origin}/auth/callback`, {
    skipRedirect: false,
  });
  expect(document.cookie).toContain(`sb_google_next=${encodeURIComponent("/app/profiles?id=p1")}`);
  expect(isGooglePending()).toBe(false);

  // Back from Google without a sign-in: the browser shows the page as it was left.
  dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true }));
  await expect.element(button()).toBeEnabled();
});

test("a device without room for the sign-in with Google says so", async () => {
  startOAuth.mockResolvedValue(unstarted("QuotaExceededError"));
  await press();
  await expect.element(alert()).toMatchTextContent(en.failDeviceFull);
});

test("the path that an earlier attempt kept is forgotten", async () => {
  keepNextPath("/app/finance");
  await press();
  expect(document.cookie).not.toContain("sb_google_next");
});

test("a phone opens Google outside the app, and an abandoned sign-in can be started again", async () => {
  installPhone();
  await press("/app/chats");
  expect(startOAuth).toHaveBeenCalledWith("google", GOOGLE_NATIVE_REDIRECT, { skipRedirect: true });
  await expect
    .poll(() => window.phoneDouble?.calls)
    .toEqual([{ call: "inAppBrowser.open", with: { url: provider } }]);
  expect(isGooglePending()).toBe(true);
  await expect.element(button()).toBeDisabled();

  // Takes the way of a failure reported from outside: the listener that the hook registered sets
  // "refused" and clears the pending mark, but does not touch the cookie.
  signalGoogleNativeFailure("refused");
  await expect.element(alert()).toMatchTextContent(en.googleFail);
  expect(isGooglePending()).toBe(false);
  // The person may only have looked into the app, and still finish at Google.
  expect(document.cookie).toContain("sb_google_next");

  await button().click();
  await expect.element(alert()).not.toBeInTheDocument();
  await expect.poll(() => window.phoneDouble?.calls).toHaveLength(2);
});

test.each<{ what: string; phone: PhoneOptions | null; answer: object }>([
  { what: "a browser that keeps nothing", phone: null, answer: unstarted("SecurityError") },
  { what: "a failed start", phone: {}, answer: unstarted("TypeError") },
  { what: "no address to open", phone: {}, answer: { data: { url: "" }, error: null } },
])("$what shows a message, and the button works again", async ({ phone, answer }) => {
  if (phone) installPhone(phone);
  startOAuth.mockResolvedValue(answer);
  await press("/app/chats");
  await expect.element(alert()).toMatchTextContent(en.googleFail);
  await expect.element(button()).toBeEnabled();
  expect(isGooglePending()).toBe(false);
  // A start that failed drops the path, unlike the failure signalled in the test above, since
  // nobody is at Google who could still come back.
  expect(document.cookie).not.toContain("sb_google_next");
});

test("on another kind of phone the button says where it works", async () => {
  installPhone({ platform: "ios" });
  // Not press(), because its click would wait for a button that stays disabled.
  await render(<GoogleSignIn t={en} nextPath={null} />);
  await expect.element(button()).toBeDisabled();
  await expect.element(button()).toMatchTextContent(`open ${location.host}/login in a browser.`);
});
