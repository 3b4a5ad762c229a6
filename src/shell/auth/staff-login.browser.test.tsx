/*
 * Drives the sign-in page in a browser against a fake backend and a fake fetch, and checks where
 * it leads and what it says. beforeEach builds a backend on which a plain sign-in succeeds, and a
 * test replaces single answers before the step that needs them. open() mounts the page on an
 * in-memory router and returns the recorded history, and signIn() fills in the form and submits
 * it. Tests of the second factor hold a session before they open the page. The held session and
 * localStorage are shared by the tests, so afterEach clears both.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { dropHeldSession, holdSession } from "../../data/requests/held-session.ts";
import type { HostedClient } from "../../data/requests/hosted-client.ts";
import { sessionFixture, verifiedFactor } from "../../data/requests/session-fixture.ts";
import { LOGIN_COPY } from "./login-copy.ts";
import { StaffLoginPage } from "./StaffLoginPage.tsx";
import { USE_HTTPS } from "./use-https.ts";

/**
 * getBackendClient returns whatever this holds at the moment of the call, so a test can replace
 * the whole object or one method without mocking the module again.
 */
let backend: HostedClient;
// Vitest lifts this call above the imports. Only the inner function reads `backend`, so it doesn't
// matter that the variable has no value yet when the module is loaded.
vi.mock("../../data/requests/hosted-client.ts", () => ({ getBackendClient: () => backend }));

const ok = <Data,>(data: Data) => vi.fn(async () => ({ data, error: null }));
/**
 * The default code is empty, which failureOf takes for an answer that isn't the service's own. A
 * test that needs a real refusal has to pass a code.
 */
const refuse = (status = 400, code = "", message = "") =>
  vi.fn(async () => ({ data: null, error: { status, code, message } }));
/**
 * Without a code the error counts as unreached, whatever the message says, except for "answered
 * 507", which failureOf turns into "full".
 */
const noAnswer = (message: string) =>
  vi.fn(async () => ({
    data: null,
    error: { __isAuthError: true, name: "AuthRetryableFetchError", message } as const,
  }));
/**
 * One mock for several tests, sometimes under two methods at once, so its calls can't tell which
 * method was used.
 */
const unreached = noAnswer("");
const session = sessionFixture("one");
/** It still needs the authenticator's code. */
const secured = sessionFixture("secured", { factors: [verifiedFactor] });

/**
 * Becomes the global fetch, so its calls show whether the page asked if an e-mail has an account.
 */
const probe = vi.fn<typeof fetch>();
const en = LOGIN_COPY.en;

beforeEach(() => {
  // The page opens in the language of the document, and the language test changes it.
  document.documentElement.lang = "en";
  // Built anew each time because tests assign to its methods. refreshSession gives the session
  // that still needs its code, so a refresh after a refused code doesn't make that code count. The
  // test of a lost answer puts a raised session there instead.
  backend = {
    readSession: ok(session),
    refreshSession: ok(secured),
    signOut: ok(null),
    endLeftSessions: async () => true,
    signInWithPassword: ok(session),
    readUser: ok(session.user),
    listFactors: ok([verifiedFactor]),
    enrolFactor: refuse(),
    unenrolFactor: refuse(),
    challengeFactor: ok({ id: "challenge" }),
    verifyFactor: ok(session),
    startOAuth: ok({ url: "" }),
    exchangeCode: ok(session),
    readEffectiveProfile: ok({ id: "m", role: "receptionist" }),
    readStaffProfile: ok({ id: "m" }),
    endOperatorSwitches: ok({ closed: 0 }),
  };
  // The body of a Response can be read only once, so one from an earlier test would be of no use.
  vi.stubGlobal("fetch", probe.mockResolvedValue(Response.json({ exists: true })));
});

afterEach(() => {
  vi.unstubAllGlobals();
  // Empties the recorded calls of mocks that outlive a test, such as probe, but leaves what they
  // answer.
  vi.clearAllMocks();
  localStorage.clear();
  dropHeldSession(documentCookies);
});

async function open(query = "") {
  // With `record` the router keeps its history in one array that it changes in place, so a test
  // can poll what open() returned. Replacing a page overwrites the last entry and pushing adds
  // one: a single "/app/reservations" means that the sign-in page can't be reached by going back.
  const location = memoryLocation({ path: "/login", searchPath: query, record: true });
  await render(
    <Router hook={location.hook} searchHook={location.searchHook}>
      <StaffLoginPage />
    </Router>,
  );
  return location.history;
}

/**
 * The default values have spaces around them on purpose: the e-mail must be sent without them, the
 * password exactly as typed.
 */
async function signIn(email = " zainab@clinic.example ", password = " pass word ") {
  await page.getByLabelText(en.email).fill(email);
  await page.getByLabelText(en.password, { exact: true }).fill(password);
  // The focus is still in the password field, so Enter submits the form.
  await userEvent.keyboard("{Enter}");
}

/** Waits until the page has drawn an answer that has come. */
const painted = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(resolve))));

const alert = () => page.getByRole("alert");
const codeField = () => page.getByLabelText(en.mfaCode);
const verify = () => page.getByRole("button", { name: en.mfaSubmit });

test("a good password leads to the home of the role, in place of the sign-in page", async () => {
  const history = await open();
  await signIn();
  await expect.poll(() => history).toEqual(["/app/reservations"]);
  expect(backend.signInWithPassword).toHaveBeenCalledWith("zainab@clinic.example", " pass word ");
});

test("a safe next path opens without asking for the role", async () => {
  // The encoded value has a query and a hash of its own, and both must survive the sign-in.
  const history = await open("next=%2Fapp%2Freservations%3Fdate%3D2025-03-09%23slot");
  await signIn();
  await expect.poll(() => history).toEqual(["/app/reservations?date=2025-03-09#slot"]);
  expect(backend.readEffectiveProfile).not.toHaveBeenCalled();
});

test("a next path to another host is dropped", async () => {
  // Decodes to "//elsewhere.example". It begins with a slash as a path does, but a browser reads
  // it as another host.
  const history = await open("next=%2F%2Felsewhere.example");
  await signIn();
  await expect.poll(() => history).toEqual(["/app/reservations"]);
});

// The service refuses all three in the same way, so only the probe tells them apart. "no" is a
// string and not a boolean: it must not count as a missing account, and the general text is shown.
test.each([
  { what: "a wrong password", error: refuse(400, "invalid_credentials"), exists: true, text: en.fail },
  {
    what: "an unknown e-mail",
    error: refuse(400, "invalid_credentials"),
    exists: false,
    text: en.failNoAccount,
  },
  { what: "an unreadable probe", error: refuse(400, "invalid_credentials"), exists: "no", text: en.fail },
])("$what keeps what was typed and says why", async ({ error, exists, text }) => {
  backend.signInWithPassword = error;
  probe.mockResolvedValue(Response.json({ exists }));
  await open();
  await signIn();
  await expect.element(alert()).toMatchTextContent(text);
  await expect.element(page.getByLabelText(en.email)).toHaveValue("zainab@clinic.example");
  await expect.element(page.getByRole("button", { name: en.submit, exact: true })).toBeEnabled();
  const [address, request] = probe.mock.calls[0] ?? [];
  expect(address).toBe("/api/auth/email-exists");
  // With "omit" the browser sends no cookies along, and the body has the e-mail without the
  // password.
  expect(request).toMatchObject({ credentials: "omit", body: '{"email":"zainab@clinic.example"}' });
});

// Each of these says nothing about the password, so it stays in the field. The 403 has no code,
// which is how an answer from a guest network differs from a refusal by the service.
test.each([
  ["a paused sign-in", refuse(429, "", "slow down"), en.failThrottled],
  ["a service that can't be reached", unreached, en.failUnreached],
  ["a server without room on its disk", noAnswer("answered 507"), en.failFull],
  ["a guest network that answers instead", refuse(403), en.failUnreached],
])("%s is not called a wrong password, and nobody looks for the account", async (_, answer, text) => {
  backend.signInWithPassword = answer;
  await open();
  await signIn();
  await expect.element(alert()).toMatchTextContent(text);
  await expect.element(page.getByLabelText(en.password, { exact: true })).toHaveValue(" pass word ");
  expect(probe).not.toHaveBeenCalled();
});

test("pressing Enter and the button several times signs in once", async () => {
  // Holds the first sign-in open, so that the second submit comes while it is still running.
  const answer = Promise.withResolvers<Awaited<ReturnType<HostedClient["signInWithPassword"]>>>();
  backend.signInWithPassword = vi.fn(() => answer.promise);
  const history = await open();
  await signIn();
  // Submits the form even when its button is disabled, so disabling the button would not be enough
  // to pass.
  document.querySelector("form")?.requestSubmit();
  answer.resolve({ data: session, error: null });
  await expect.poll(() => history).toEqual(["/app/reservations"]);
  expect(backend.signInWithPassword).toHaveBeenCalledOnce();
});

test("a late answer about one e-mail says nothing about the next one", async () => {
  // The promise below puts its own resolve function here as soon as it is made, so the test
  // decides when the first probe is answered.
  let answer = (_: Response) => {};
  probe.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  backend.signInWithPassword = refuse(400, "invalid_credentials");
  await open();
  await signIn("typo@clinic.example");
  // The second e-mail is typed only when the first probe is out. Otherwise the answer held back
  // could belong to the wrong e-mail.
  await expect.poll(() => probe.mock.calls.length).toBe(1);
  await signIn("zainab@clinic.example");
  await expect.poll(() => probe.mock.calls.length).toBe(2);
  // Applied to the second e-mail, this would change the text to the one for an unknown account.
  // That e-mail's own probe has said that it exists.
  answer(Response.json({ exists: false }));
  // The right text is already there, so without this wait the check could pass before a wrong one
  // is drawn.
  await painted();
  await expect.element(alert()).toMatchTextContent(en.fail);
});

// A next path opens without reading the role, so the 401 for the role can't be what tells the page
// in the second case. There the missing session itself has to show it.
test.each(["", "next=/app/chats"])(
  "a browser that keeps no session is named as the reason: %s",
  async (query) => {
    backend.readEffectiveProfile = refuse(401);
    backend.readSession = ok(null);
    const history = await open(query);
    await signIn();
    await expect.element(alert()).toMatchTextContent(en.sessionLost);
    expect(history).toHaveLength(1);
  },
);

test("by http, where everybody on the way could read it, nobody is asked for anything", async () => {
  // Has to come before open(). afterEach puts the real value back.
  vi.stubGlobal("isSecureContext", false);
  await open();
  await expect.element(alert()).toMatchTextContent(USE_HTTPS.en);
  // The fields must be absent and not just disabled, and so must the Google button.
  expect([...document.querySelectorAll("form, input, [data-google-signin]")]).toEqual([]);
});

test("a signed-in person gets in even when their role can't be read", async () => {
  backend.readEffectiveProfile = refuse(500);
  const history = await open();
  await signIn();
  // Without a role there is no home to choose, so the general "/app" opens instead of
  // "/app/reservations".
  await expect.poll(() => history).toEqual(["/app"]);
});

test("an account with a second factor is asked for the code, whatever the service answers by then", async () => {
  // Neither the user nor the factors can be read, so the factor has to be found in the session
  // that the sign-in returned.
  backend = { ...backend, readUser: unreached, listFactors: unreached };
  backend.signInWithPassword = vi.fn(async () => {
    // ok() only answers and holds nothing, so this mock stores the session too, for the step that
    // asks for the code.
    holdSession(documentCookies, secured);
    return { data: secured, error: null };
  });
  const history = await open("next=/app/chats");
  await signIn();
  await expect.element(codeField()).toHaveFocus();
  // In the address it outlives a reload: phones drop the page while the person reads the code in another app.
  expect(history).toEqual(["/login?reason=mfa-required&next=%2Fapp%2Fchats"]);
  expect(backend.readEffectiveProfile).not.toHaveBeenCalled();
});

test("an account without staff access is signed out on arrival", async () => {
  await open("reason=no-access");
  await expect.element(alert()).toMatchTextContent(en.noAccess);
  // "local" ends this browser's session and leaves the account's other devices alone.
  expect(backend.signOut).toHaveBeenCalledExactlyOnceWith("local");
  backend.signInWithPassword = refuse(429);
  await signIn();
  // The result of a new attempt has to take the place of the notice about missing access.
  await expect.element(alert()).toMatchTextContent(en.failThrottled);
});

test("a pasted code may contain a space", async () => {
  // The session has to be held before the page opens, because the code belongs to somebody who has
  // already given a password.
  holdSession(documentCookies, secured);
  const history = await open("reason=mfa-required");
  await expect.element(codeField()).toHaveFocus();
  await codeField().fill("12345");
  // Five digits are too few to send.
  await expect.element(verify()).toBeDisabled();
  await codeField().fill("123 456");
  await expect.element(codeField()).toHaveValue("123456");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => history).toEqual(["/app/reservations"]);
  // The three values come from three places: the factor's id from the list of factors, "challenge"
  // from challengeFactor, and the code from the field, without its space.
  expect(backend.verifyFactor).toHaveBeenCalledWith("f1", "challenge", "123456");
});

test("a code typed on an Arabic keyboard counts", async () => {
  holdSession(documentCookies, secured);
  await open("reason=mfa-required");
  await codeField().fill("١٢٣٤٥٦");
  // The field turns the Arabic digits into ASCII ones, so the service gets the same code from
  // either keyboard.
  await expect.element(codeField()).toHaveValue("123456");
});

// Only a refused code is cleared, since it has to be typed anew. In the other cases nothing was
// said against the code, so it stays. For an unanswered code the refresh has to fail too, because
// a refresh could still show that the code was taken.
test.each<{ what: string; broken: Partial<HostedClient>; text: string; left: string }>([
  {
    what: "a refused code",
    broken: { verifyFactor: refuse(422, "invalid_code") },
    text: en.mfaFail,
    left: "",
  },
  {
    what: "too many wrong codes",
    broken: { verifyFactor: refuse(429) },
    text: en.failThrottled,
    left: "123456",
  },
  { what: "unreadable factors", broken: { listFactors: unreached }, text: en.failUnreached, left: "123456" },
  { what: "no challenge", broken: { challengeFactor: unreached }, text: en.failUnreached, left: "123456" },
  {
    what: "an unanswered code",
    broken: { verifyFactor: unreached, refreshSession: unreached },
    text: en.failUnreached,
    left: "123456",
  },
])("after $what the page says why, and the field waits with $left", async ({ broken, text, left }) => {
  Object.assign(backend, broken);
  holdSession(documentCookies, secured);
  const history = await open("reason=mfa-required&next=/app");
  await codeField().fill("123456");
  await verify().click();
  await expect.element(alert()).toMatchTextContent(text);
  await expect.element(codeField()).toHaveValue(left);
  await expect.element(codeField()).toHaveFocus();
  expect(history).toHaveLength(1);
  await codeField().fill("1");
  // The complaint was about the former code, so it goes as soon as the field changes.
  await expect.element(alert()).not.toBeInTheDocument();
});

// The second case is a code that was accepted once and refused when it came again. In both, the
// refreshed session decides and not the answer to the code.
test.each([
  ["was lost", unreached],
  ["was lost, and the browser sent the code again", refuse(422, "invalid_code")],
])("a code that was taken counts, although its answer %s", async (_, verifyFactor) => {
  // stepUpRequiredFor reads this level from the token: with "aal2" the code has been passed.
  const raised = sessionFixture("raised", { factors: [verifiedFactor], aal: "aal2" });
  Object.assign(backend, { verifyFactor, refreshSession: ok(raised) });
  holdSession(documentCookies, secured);
  const history = await open("reason=mfa-required&next=/app/chats");
  await codeField().fill("123456");
  await verify().click();
  await expect.poll(() => history).toEqual(["/app/chats"]);
});

test("when somebody else has signed in meanwhile, the code leads to nobody's pages", async () => {
  holdSession(documentCookies, secured);
  const history = await open("reason=mfa-required&next=/app/chats");
  await codeField().fill("123456");
  // Changes the held session after the page has opened and the code is typed, as a sign-in in
  // another tab would.
  holdSession(documentCookies, { ...session, user: { ...session.user, id: "somebody else" } });
  backend.listFactors = ok([]);
  await verify().click();
  await expect.element(alert()).toMatchTextContent(en.interrupted);
  await signIn();
  // The next path is still known after the interruption, but only a new sign-in opens it.
  await expect.poll(() => history).toEqual(["/app/chats"]);
});

test("somebody else can sign in instead, also without a network", async () => {
  holdSession(documentCookies, secured);
  // Never settles, so the form can appear only if the page doesn't wait for the sign-out.
  backend.signOut = vi.fn(() => new Promise<never>(() => {}));
  const history = await open("reason=mfa-required&next=/app");
  await page.getByRole("button", { name: en.mfaCancel }).click();
  await expect.element(page.getByLabelText(en.email)).toBeVisible();
  expect(backend.signOut).toHaveBeenCalledExactlyOnceWith("local");
  // Both the reason and the next path are gone: the next person isn't asked for a code or led to a
  // page that somebody else wanted.
  expect(history).toEqual(["/login"]);
});

test("the page opens in its painted language and keeps a new choice for every page", async () => {
  document.documentElement.lang = "ar";
  await open();
  await expect.element(page.getByRole("heading")).toMatchTextContent(LOGIN_COPY.ar.title);
  await page.getByRole("button", { name: "English" }).click();
  await expect.element(page.getByRole("heading")).toMatchTextContent(en.title);
  expect(document.documentElement).toMatchObject({ lang: "en", dir: "ltr" });
  // The choice is kept in two places, localStorage and a cookie, and both have to get it.
  expect(localStorage.getItem("dc_lang")).toBe("en");
  expect(document.cookie).toContain("tvr_lang=en");
});

test("the password can be shown", async () => {
  await open();
  const password = page.getByLabelText(en.password, { exact: true });
  await password.fill("secret");
  await page.getByRole("button", { name: en.showPassword }).click();
  await expect.element(password).toHaveAttribute("type", "text");
  // A shown password is an ordinary text field, in which a phone's keyboard may turn the first
  // letter into a capital.
  await expect.element(password).toHaveAttribute("autocapitalize", "none");
  await page.getByRole("button", { name: en.hidePassword }).click();
  await expect.element(password).toHaveAttribute("type", "password");
});
