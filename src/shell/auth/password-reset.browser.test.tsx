/*
 * Works the "Forgot password" panel of PasswordForm in a real browser and compares the messages,
 * the focus and the request bodies with what is expected. scriptFetch answers in place of the
 * server and returns the list of requests sent so far, which grows while a test runs. The captcha
 * comes from a script that calls window.captchaArrives, so a test decides by setting or deleting
 * that function whether the captcha loads; captcha() then waits for its widget and gives the
 * double that reports tokens. Globals, timers and tab storage are shared by the tests and put back
 * after each.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import { installCaptcha } from "../../../doubles/captcha.ts";
import { json, scriptFetch, status } from "../../data/requests/fetch-fixture.ts";
import { LOGIN_COPY } from "./login-copy.ts";
import { PasswordForm } from "./PasswordForm.tsx";

declare global {
  interface Window {
    /** What the captcha script does when it arrives; without it the script leaves nothing on the page. */
    captchaArrives?: () => void;
  }
}

// A data: address needs no network, and the code in it runs in the page's global scope, where it
// can reach window but nothing of this module. The other settings stay as they are through
// original().
vi.mock("../../data/settings.ts", async (original) => ({
  ...(await original<object>()),
  CAPTCHA_SCRIPT: "data:text/javascript,window.captchaArrives?.()",
  CAPTCHA_SITE_KEY: "site",
}));

const en = LOGIN_COPY.en;
const link = () => page.getByRole("button", { name: en.forgotLink });
const email = () => page.getByPlaceholder(en.forgotEmailPh);
const send = () => page.getByRole("button", { name: en.forgotSubmit });
const resend = () => page.getByRole("button", { name: en.forgotResend });
const cancel = () => page.getByRole("button", { name: en.forgotClose });
const bodies = (sent: ReturnType<typeof scriptFetch>) =>
  sent.map(({ init }) => JSON.parse(String(init?.body)));

beforeEach(async () => {
  window.captchaArrives = installCaptcha;
  await page.viewport(900, 900);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  delete window.captchaService;
  delete window.captchaDouble;
  sessionStorage.clear();
});

const openForm = (nextPath: string | null = null) =>
  render(<PasswordForm t={en} reason={null} patientsHref="" nextPath={nextPath} />);

async function captcha() {
  await expect.poll(() => window.captchaDouble?.widgets.size).toBe(1);
  return window.captchaDouble as NonNullable<typeof window.captchaDouble>;
}

test("each request takes a captcha token of its own", async () => {
  // before is the number of requests made earlier: the first one is answered with "unknown", the
  // later ones with 429.
  const sent = scriptFetch(({ before }) => (before === 0 ? json({ status: "unknown" }) : status(429)));
  await openForm();
  await link().click();
  const service = await captcha();
  service.report({ token: "one" });
  await email().fill(" sara@clinic.example ");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("alert")).toMatchTextContent(en.forgotUnknown);
  expect(service.resets).toBe(1);

  // No new token yet: the server decides.
  await send().click();
  // The first request used up "one", so this one carried null and was sent all the same.
  await expect.element(page.getByRole("alert")).toMatchTextContent(en.forgotBlocked);
  service.report({ token: "two" });
  await send().click();
  await expect.poll(() => sent.length).toBe(3);
  await expect.element(send()).toBeEnabled();
  service.report({ token: "three" });
  // An expired token must not be sent: the fourth body has null although "three" had arrived.
  service.report("expired");
  await send().click();
  await expect.poll(() => sent.length).toBe(4);
  const address = { email: "sara@clinic.example" };
  expect(bodies(sent)).toEqual([
    { ...address, turnstileToken: "one" },
    { ...address, turnstileToken: null },
    { ...address, turnstileToken: "two" },
    { ...address, turnstileToken: null },
  ]);
  expect(sent[0]).toMatchObject({ url: "/api/auth/reset-request", init: { credentials: "omit" } });
});

// Two ways to "unreached" in askForMail: a rejected fetch lands in its catch, and 503 meets the
// check for 500 and above.
test.each([
  ["has no network", () => Promise.reject(new TypeError("Failed to fetch"))],
  ["finds the service failing", () => status(503)],
])("somebody who %s is told that the service could not be reached", async (_, answer) => {
  scriptFetch(answer);
  await openForm();
  await link().click();
  await email().fill("sara@clinic.example");
  await send().click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(en.failUnreached);
  await expect.element(email()).toHaveValue("sara@clinic.example");
  await expect.element(send()).toBeEnabled();
});

test("after a sent mail the next one waits for a minute, also when the panel was closed meanwhile", async () => {
  // Held back by hand, so that the start of the countdown can be measured between the press and
  // the answer.
  const answer = Promise.withResolvers<Response>();
  const sent = scriptFetch(({ before }) => (before === 0 ? answer.promise : new Response("sent")));
  await openForm();
  await link().click();
  await email().fill("sara@clinic.example");
  // Faked before the countdown starts, because its end is computed from performance.now() and must
  // come from the same clock that the test moves. setTimeout stays real.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "performance"] });
  await send().click();
  // The clock goes on during each press, so the minute begins after this one.
  const begin = performance.now();
  answer.resolve(new Response("sent"));
  await expect.element(page.getByRole("status")).toMatchTextContent(en.forgotSentNote);
  await expect.element(resend()).toMatchTextContent(`${en.forgotResend} (60)`);
  await expect.element(resend()).toBeDisabled();

  vi.advanceTimersByTime(20_000);
  await expect.element(resend()).toMatchTextContent("(40)");
  await cancel().click();
  await expect.element(link()).toHaveFocus();
  vi.advanceTimersByTime(15_000);
  await link().click();
  await expect.element(email()).toHaveValue("");
  await email().fill("omar@clinic.example");
  // Moves to 50 seconds after begin, whatever the presses have added to the 20 + 15 seconds so
  // far, which leaves 60 - 50 = 10 on the button.
  vi.advanceTimersByTime(begin + 50_000 - performance.now());
  await expect.element(send()).toMatchTextContent("(10)");
  await expect.element(send()).toBeDisabled();
  // Enter is a second way to send, and requestPasswordReset has to turn it down too while
  // secondsLeft is above 0.
  await userEvent.keyboard("{Enter}");
  expect(sent).toHaveLength(1);

  vi.advanceTimersByTime(10_000);
  await expect.element(send()).toBeEnabled();
  await send().click();
  await expect.poll(() => sent.length).toBe(2);
});

test("closing the form keeps what was typed, and a half-typed address does not hold up the sign-in", async () => {
  const sent = scriptFetch(() => status(500));
  await openForm();
  await link().click();
  await email().fill("sara@");
  await userEvent.keyboard("{Escape}");
  await expect.element(email()).not.toBeInTheDocument();
  await expect.element(link()).toHaveFocus();
  await link().click();
  await expect.element(email()).toHaveValue("sara@");
  await expect.element(email()).toHaveFocus();

  const form = document.querySelector("form") as HTMLFormElement;
  // The address field of the panel must stay out of the form's data and validity: "sara@" is not a
  // valid e-mail address and would otherwise block the sign-in.
  expect([...new FormData(form).keys()]).toEqual(["email", "password"]);
  await page.getByLabelText(en.email).first().fill("omar@clinic.example");
  await page.getByLabelText(en.password, { exact: true }).fill("Garden 12");
  expect(form.checkValidity()).toBe(true);
  expect(sent).toHaveLength(0);
});

test("a captcha script that did not load is fetched again, and no request waits for it", async () => {
  const sent = scriptFetch(() => status(403));
  delete window.captchaArrives;
  await openForm();
  await link().click();
  await email().fill("sara@clinic.example");
  await expect.poll(() => [...document.scripts].some(({ src }) => src.startsWith("data:"))).toBe(false);
  // Put back only after the first script element is gone; otherwise that script could still find
  // the function and install the captcha.
  window.captchaArrives = installCaptcha;
  await send().click();
  await expect.element(page.getByRole("alert")).toMatchTextContent(en.forgotBlocked);
  (await captcha()).report({ token: "late" });
  await send().click();
  await expect.poll(() => sent.length).toBe(2);
  expect(bodies(sent).map(({ turnstileToken }) => turnstileToken)).toEqual([null, "late"]);
});

test("a narrow screen has the small widget, and a closed panel none", async () => {
  await page.viewport(439, 800);
  await openForm();
  await link().click();
  const service = await captcha();
  const sizes = () => Array.from(service.widgets.values(), ({ size }) => size);
  expect(sizes()).toEqual(["compact"]);
  // One pixel decides: 439 is compact, 440 leaves the size unset.
  await page.viewport(440, 800);
  await expect.poll(sizes).toEqual([undefined]);
  await link().click();
  await expect.poll(sizes).toEqual([]);
});

// Only a path in RESET_ENTRIES goes along; for "/app" the key next is absent, not null.
test.each([
  ["/studio", { next: "/studio" }],
  ["/app", {}],
])("on the way to %s the request says %j", async (path, expected) => {
  const sent = scriptFetch(() => json({ status: "sent" }));
  sessionStorage.setItem("dc_pw_reset_hint", "1"); // the panel is open from the start
  await openForm(path);
  await email().fill("sara@clinic.example");
  await send().click();
  await expect.element(page.getByRole("status")).toBeVisible();
  expect(bodies(sent)).toEqual([{ email: "sara@clinic.example", turnstileToken: null, ...expected }]);
});
