/*
 * Renders the entry page and the Google return page against a false backend client, and checks
 * where they lead. The entry page is judged by the `href` of its links, the return page by the
 * browser's address or by its alert. Each test sets the client's answers, and the address where it
 * matters, before it renders, because the pages read both in their first effect.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { render } from "vitest-browser-react";
import { sessionFixture, verifiedFactor } from "../data/requests/session-fixture.ts";
import { keepNextPath } from "../shell/auth/google-return.ts";
import { ShellRouterBridge } from "../shell/routes/ShellRouterBridge.tsx";
import AuthCallbackPage from "./auth-callback.page.tsx";
import GoPage from "./go.page.tsx";

/**
 * Hoisted, because `vi.mock` is moved above the imports and its factory needs this object.
 */
const client = vi.hoisted(() => ({
  readSession: vi.fn(),
  exchangeCode: vi.fn(),
  readEffectiveProfile: vi.fn(),
}));
vi.mock("../data/requests/hosted-client.ts", () => ({ getBackendClient: () => client }));

const testPage = window.location.href;

// By default nobody is signed in, while a code exchange and the profile succeed. English is set
// because the tests look for English texts.
beforeEach(() => {
  localStorage.setItem("dc_lang", "en");
  client.readSession.mockResolvedValue({ data: null, error: null });
  client.exchangeCode.mockResolvedValue({ data: {}, error: null });
  client.readEffectiveProfile.mockResolvedValue({ data: { id: "1", role: "clinician" }, error: null });
});

// The tests change the address of the page they run in, so it is put back. The reset also removes
// the default answers, which `beforeEach` then gives again.
afterEach(() => {
  history.replaceState(null, "", testPage);
  localStorage.clear();
  vi.resetAllMocks();
});

// Both `data: null` cases with an error differ only in its kind: one that can be retried says
// nothing about the session and leads to the app, a 401 leads to the sign-in.
it.each([
  { who: "nobody signed in", answer: { data: null, error: null }, leads: "/login" },
  { who: "a session", answer: { data: {}, error: null }, leads: "/app" },
  {
    who: "an old session and no network",
    answer: { data: null, error: { __isAuthError: true, name: "AuthRetryableFetchError" } },
    leads: "/app",
  },
  { who: "a session that has ended", answer: { data: null, error: { status: 401 } }, leads: "/login" },
])("the entry page leads staff to $leads with $who", async ({ answer, leads }) => {
  client.readSession.mockResolvedValue(answer);
  const screen = await render(<GoPage />);
  // The link starts as `/login` until `readSession` has answered, so the check has to be one that
  // tries again.
  await expect.element(screen.getByText("Staff")).toHaveAttribute("href", leads);
  await expect.element(screen.getByText("Patient")).toHaveAttribute("href", "/portal/find");
});

/**
 * Replaces the address instead of adding one, so that the number of history entries stays as it
 * was before the return.
 */
async function comeBackWith(query: string) {
  history.replaceState(null, "", `/auth/callback${query}`);
  return render(
    <ShellRouterBridge>
      <AuthCallbackPage />
    </ShellRouterBridge>,
  );
}

it("a Google sign-in leads into the app, and its code doesn't stay in the browser's history", async () => {
  const entries = history.length;
  await comeBackWith("?code=c1");
  await vi.waitFor(() => expect(window.location.pathname).toBe("/app"));
  expect(client.exchangeCode).toHaveBeenCalledExactlyOnceWith("c1");
  // One entry more would mean that the address with the code is still there, one step back.
  expect(history.length).toBe(entries);
});

it("a Google account with a second factor is asked for the code, on the way to the same page", async () => {
  const session = sessionFixture("google", { factors: [verifiedFactor] });
  client.exchangeCode.mockResolvedValue({ data: session, error: null });
  // Kept before the return, as it would be before leaving for Google. It comes back encoded in
  // `next`.
  keepNextPath("/app/chats");
  await comeBackWith("?code=c1");
  await vi.waitFor(() => expect(location.search).toBe("?reason=mfa-required&next=%2Fapp%2Fchats"));
});

/**
 * The page tells these two apart: the first is an answer that refuses the code, the second means
 * that no answer came.
 */
const used = { status: 400, code: "invalid_code" };
const unreached = { __isAuthError: true, name: "AuthRetryableFetchError" };

it.each([
  ["?error=access_denied", used, "didn’t go through"],
  ["?code=used", used, "didn’t go through"],
  ["?code=c1", unreached, "couldn’t reach the sign-in service"],
])("a Google return with %s says why it failed, and can begin again", async (query, error, text) => {
  client.exchangeCode.mockResolvedValue({ data: null, error });
  keepNextPath("/app/chats");
  const screen = await comeBackWith(query);
  await expect.element(screen.getByRole("alert")).toMatchTextContent(text);
  await expect
    .element(screen.getByText("Back to sign in"))
    .toHaveAttribute("href", "/login?next=%2Fapp%2Fchats");
});
