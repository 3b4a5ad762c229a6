import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { Router } from "wouter";
import { memoryLocation } from "wouter/memory-location";
import type { HostedClient } from "../../data/requests/hosted-client.ts";
import { LOGIN_COPY } from "./login-copy.ts";
import { StaffLoginPage } from "./StaffLoginPage.tsx";

const loadPage = vi.hoisted(() => vi.fn());
vi.mock("./load-page.ts", () => ({ loadPage }));

let backend: HostedClient;
vi.mock("../../data/requests/hosted-client.ts", () => ({ getBackendClient: () => backend }));

const ok = <Data,>(data: Data) => vi.fn(async () => ({ data, error: null }));
const refuse = (status = 400, code = "", message = "") =>
  vi.fn(async () => ({ data: null, error: { status, code, message } }));
const factor = { id: "app", factor_type: "totp", status: "verified" } as const;
const session = {
  access_token: "token",
  refresh_token: "refresh",
  expires_at: 0,
  user: { id: "u", email: "zainab@clinic.example", app_metadata: {}, factors: [] },
};

const probe = vi.fn<typeof fetch>();
const en = LOGIN_COPY.en;

beforeEach(() => {
  document.documentElement.lang = "en";
  backend = {
    readSession: ok(session),
    refreshSession: ok(session),
    signOut: ok(null),
    endLeftSessions: async () => true,
    signInWithPassword: ok(session),
    readUser: ok(session.user),
    readAssurance: ok({ current: "aal1", next: "aal1" }),
    listFactors: ok([factor]),
    challengeFactor: ok({ id: "challenge" }),
    verifyFactor: ok(session),
    startOAuth: ok({ url: "" }),
    exchangeCode: ok(session),
    readEffectiveProfile: ok({ id: "m", role: "receptionist" }),
    readStaffProfile: ok({ id: "m" }),
    endOperatorSwitches: ok({ closed: 0 }),
  };
  vi.stubGlobal("fetch", probe.mockResolvedValue(Response.json({ exists: true })));
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
  localStorage.clear();
});

async function open(query = "") {
  const location = memoryLocation({ path: "/login", searchPath: query, record: true });
  await render(
    <Router hook={location.hook} searchHook={location.searchHook}>
      <StaffLoginPage />
    </Router>,
  );
  return location.history;
}

async function signIn(email = " zainab@clinic.example ", password = " pass word ") {
  await page.getByLabelText(en.email).fill(email);
  await page.getByLabelText(en.password, { exact: true }).fill(password);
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
  expect(loadPage).not.toHaveBeenCalled();
});

test("a safe next path is loaded without asking for the role", async () => {
  await open("next=%2Fapp%2Freservations%3Fdate%3D2025-03-09%23slot");
  await signIn();
  await expect.poll(() => loadPage.mock.calls).toEqual([["/app/reservations?date=2025-03-09#slot"]]);
  expect(backend.readEffectiveProfile).not.toHaveBeenCalled();
});

test("a next path to another host is dropped", async () => {
  const history = await open("next=%2F%2Felsewhere.example");
  await signIn();
  await expect.poll(() => history).toEqual(["/app/reservations"]);
});

test.each([
  { what: "a wrong password", error: refuse(400, "invalid_credentials"), exists: true, text: en.fail },
  { what: "an unknown e-mail", error: refuse(400), exists: false, text: en.failNoAccount },
  { what: "an unreadable probe", error: refuse(400), exists: "no", text: en.fail },
])("$what keeps what was typed and says why", async ({ error, exists, text }) => {
  backend.signInWithPassword = error;
  probe.mockResolvedValue(Response.json({ exists }));
  await open();
  await signIn();
  await expect.element(alert()).toHaveTextContent(text);
  await expect.element(page.getByLabelText(en.email)).toHaveValue("zainab@clinic.example");
  await expect.element(page.getByRole("button", { name: en.submit, exact: true })).toBeEnabled();
  const [address, request] = probe.mock.calls[0] ?? [];
  expect(address).toBe("/api/auth/email-exists");
  expect(request).toMatchObject({ credentials: "omit", body: '{"email":"zainab@clinic.example"}' });
});

test("a paused sign-in does not look for the account", async () => {
  backend.signInWithPassword = refuse(429, "", "slow down");
  await open();
  await signIn();
  await expect.element(alert()).toHaveTextContent(en.failThrottled);
  expect(probe).not.toHaveBeenCalled();
});

test("a late answer about one e-mail says nothing about the next one", async () => {
  let answer = (_: Response) => {};
  probe.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  backend.signInWithPassword = refuse(400);
  await open();
  await signIn("typo@clinic.example");
  await expect.poll(() => probe.mock.calls.length).toBe(1);
  await signIn("zainab@clinic.example");
  await expect.poll(() => probe.mock.calls.length).toBe(2);
  answer(Response.json({ exists: false }));
  await painted();
  await expect.element(alert()).toHaveTextContent(en.fail);
});

test.each(["", "next=/app/chats"])(
  "a browser that keeps no session is named as the reason: %s",
  async (query) => {
    backend.readEffectiveProfile = refuse(401);
    backend.readSession = ok(null);
    const history = await open(query);
    await signIn();
    await expect.element(alert()).toHaveTextContent(en.sessionLost);
    expect(history).toHaveLength(1);
    expect(loadPage).not.toHaveBeenCalled();
  },
);

test("a signed-in person gets in even when their role can't be read", async () => {
  backend.readEffectiveProfile = refuse(500);
  const history = await open();
  await signIn();
  await expect.poll(() => history).toEqual(["/app"]);
});

test.each([
  ["the account has a second factor", ok({ current: "aal1", next: "aal2" } as const)],
  ["the level cannot be read", refuse(500)],
])("the code is asked for when %s", async (_why, readAssurance) => {
  backend.readAssurance = readAssurance;
  await open();
  await signIn();
  await expect.element(codeField()).toHaveFocus();
  expect(backend.readEffectiveProfile).not.toHaveBeenCalled();
});

test("an account without staff access is signed out on arrival", async () => {
  await open("reason=no-access");
  await expect.element(alert()).toHaveTextContent(en.noAccess);
  expect(backend.signOut).toHaveBeenCalledExactlyOnceWith("local");
  backend.signInWithPassword = refuse(429);
  await signIn();
  await expect.element(alert()).toHaveTextContent(en.failThrottled);
});

test("a pasted code may contain a space", async () => {
  await open("reason=mfa-required");
  await expect.element(codeField()).toHaveFocus();
  await codeField().fill("12345");
  await expect.element(verify()).toBeDisabled();
  await codeField().fill("123 456");
  await expect.element(codeField()).toHaveValue("123456");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => loadPage.mock.calls).toEqual([["/app/reservations"]]);
  expect(backend.verifyFactor).toHaveBeenCalledWith("app", "challenge", "123456");
});

test("a code typed on an Arabic keyboard counts", async () => {
  await open("reason=mfa-required");
  await codeField().fill("١٢٣٤٥٦");
  await expect.element(codeField()).toHaveValue("123456");
});

test.each<{ what: string; broken: Partial<HostedClient>; left: string }>([
  { what: "a refused code", broken: { verifyFactor: refuse(422, "invalid_code") }, left: "" },
  { what: "no verified factor", broken: { listFactors: ok([]) }, left: "123456" },
  { what: "unreadable factors", broken: { listFactors: refuse(500) }, left: "123456" },
  { what: "no challenge", broken: { challengeFactor: refuse(404) }, left: "123456" },
])("after $what the field holds $left and waits for the next code", async ({ broken, left }) => {
  Object.assign(backend, broken);
  await open("reason=mfa-required&next=/app");
  await codeField().fill("123456");
  await verify().click();
  await expect.element(alert()).toHaveTextContent(en.mfaFail);
  await expect.element(codeField()).toHaveValue(left);
  await expect.element(codeField()).toHaveFocus();
  expect(loadPage).not.toHaveBeenCalled();
  await codeField().fill("1");
  await expect.element(alert()).not.toBeInTheDocument();
});

test("somebody else can sign in instead", async () => {
  await open("reason=mfa-required&next=/app");
  backend.signOut = refuse(500);
  await page.getByRole("button", { name: en.mfaCancel }).click();
  await expect.element(alert()).toBeVisible();
  backend.signOut = ok(null);
  await page.getByRole("button", { name: en.mfaCancel }).click();
  await expect.poll(() => loadPage.mock.calls).toEqual([["/login"]]);
});

test("the page opens in its painted language and keeps a new choice for every page", async () => {
  document.documentElement.lang = "ar";
  await open();
  await expect.element(page.getByRole("heading")).toHaveTextContent(LOGIN_COPY.ar.title);
  await page.getByRole("button", { name: "English" }).click();
  await expect.element(page.getByRole("heading")).toHaveTextContent(en.title);
  expect(document.documentElement).toMatchObject({ lang: "en", dir: "ltr" });
  expect(localStorage.getItem("dc_lang")).toBe("en");
  expect(document.cookie).toContain("tvr_lang=en");
});

test("the password can be shown", async () => {
  await open();
  const password = page.getByLabelText(en.password, { exact: true });
  await password.fill("secret");
  await page.getByRole("button", { name: en.showPassword }).click();
  await expect.element(password).toHaveAttribute("type", "text");
  await expect.element(password).toHaveAttribute("autocapitalize", "none");
  await page.getByRole("button", { name: en.hidePassword }).click();
  await expect.element(password).toHaveAttribute("type", "password");
});
