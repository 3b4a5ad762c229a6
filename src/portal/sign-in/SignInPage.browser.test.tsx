/*
 * Runs the sign-in page in a browser against scripted answers of the platform. Most tests go
 * through `fillIn`, which opens the page and types a username and a number, then press a button
 * and read the alert, the fields or the requests that were sent. Storage and globals are shared
 * between the tests, so each one starts by choosing English and ends by forgetting the device.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { json, status } from "../../data/requests/fetch-fixture.ts";
import { answerPortal, forgetDevice, lose, openPortal, SARA } from "../provider/portal-fixture.tsx";
import { SignInPage } from "./SignInPage.tsx";

// The tests look for labels and messages by their English words.
beforeEach(() => localStorage.setItem("pp.lang", "en"));
// `loseNetwork` spies on `navigator.onLine`, and one test replaces `isSecureContext`. If either
// stayed, the next tests would run offline or without a form.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  forgetDevice();
});

/**
 * As this runs only when the request is answered, the page has started with a network and loses it
 * at the moment of the sign-in.
 */
function loseNetwork() {
  vi.spyOn(navigator, "onLine", "get").mockReturnValue(false);
  return lose();
}

/**
 * The spaces and the Arabic digits are on purpose: they show that the username is trimmed only for
 * sending, and that the digits are left as they are.
 */
async function fillIn() {
  const screen = await openPortal({ path: "/portal/login", children: <SignInPage /> });
  await screen.getByLabelText("Username").fill(" sara101 ");
  await screen.getByLabelText("Mobile number").fill("٠٧٠٠٥٥٥٠١٠١");
  return { ...screen, press: (name: string) => screen.getByRole("button", { name }).click() };
}

// A lost connection and a 502 read the same here, but a browser that knows it is offline gets a
// text of its own.
test.each([
  ["refuses it", () => status(401), "Sign-in failed"],
  ["has had too many tries", () => status(429), "Too many attempts"],
  ["doesn't answer", lose, "The clinic’s system didn’t answer"],
  ["is in trouble", () => status(502), "The clinic’s system didn’t answer"],
  ["can't be asked without a network", loseNetwork, "Connection problem"],
  ["has a full disk", () => status(507), "server is full"],
  ["doesn't know its own address", () => json({ error: "foreign_origin" }, 403), "server has a problem"],
])("when the platform %s, the sign-in says so and keeps what was typed", async (_, answer, text) => {
  answerPortal({ "POST /api/portal/login": answer });
  const { press, getByRole, getByLabelText } = await fillIn();
  await press("Sign in");
  await expect.element(getByRole("alert")).toMatchTextContent(text);
  await expect.element(getByLabelText("Username")).toHaveValue(" sara101 ");
  await expect.element(getByLabelText("Mobile number")).toHaveValue("٠٧٠٠٥٥٥٠١٠١");
});

test("by http, where everybody on the way could read it, patients are asked for nothing", async () => {
  vi.stubGlobal("isSecureContext", false);
  answerPortal({});
  const { getByRole } = await openPortal({ path: "/portal/login", children: <SignInPage /> });
  await expect.element(getByRole("alert")).toMatchTextContent("begins with https");
  // Checked after the alert has appeared, because a page that is still loading has no form either.
  expect([...document.querySelectorAll("form, [data-portal-forgot]")]).toEqual([]);
});

test("a sign-in leads to the visits, once, and the device knows whose pushes it gets from now on", async () => {
  // The record already names SARA's session, so the null at the end proves that the sign-in
  // cleared it.
  localStorage.setItem("tvr_push_device", JSON.stringify({ token: "t", session: SARA.id }));
  const sent = answerPortal({ "POST /api/portal/login": () => json({ ok: true, user: SARA }) });
  const { press, history } = await fillIn();
  await press("Sign in");
  // The sign-in page is gone from the history, so it was replaced: a push would have left
  // "/portal/login" before "/portal", and Back would lead to the form.
  await expect.poll(() => history).toEqual(["/portal"]);
  const posts = sent.filter(({ method }) => method === "POST");
  // One body in the list means one request. Its username has lost the spaces, and its number is as
  // typed.
  expect(posts.map(({ init }) => init?.body)).toEqual(['{"username":"sara101","phone":"٠٧٠٠٥٥٥٠١٠١"}']);
  expect(localStorage.getItem("pp.session")).toBe(SARA.id);
  expect(JSON.parse(localStorage.getItem("tvr_push_device") ?? "")).toEqual({ token: "t", session: null });
});

// Unlike at the sign-in, a lost answer or a 502 must not read as a plain failure, since the clinic
// may already have the request.
test.each([
  ["gets lost", lose, "clinic may have your request"],
  ["is one of a server in trouble", () => status(502), "clinic may have your request"],
  ["says that the disk is full", () => status(507), "server is full"],
  ["is a refusal", () => status(400), "The request could not be sent"],
])(
  "when the answer to somebody without a username %s, they read what became of it",
  async (_, answer, text) => {
    answerPortal({ "POST /api/portal/forgot-username": answer });
    const { press, getByRole } = await fillIn();
    await press("Forgot your username?");
    await press("Request my username");
    await expect.element(getByRole("alert")).toMatchTextContent(text);
  },
);

test("a forgotten username is asked for with the number that was typed already", async () => {
  // The first request is answered with 429 and the second with success, so the same form shows the
  // refusal and then lets the patient try again.
  const sent = answerPortal({
    "POST /api/portal/forgot-username": ({ before }) => (before ? json({ ok: true }) : status(429)),
  });
  const { press, getByRole, getByLabelText } = await fillIn();
  await press("Forgot your username?");
  await expect.element(getByLabelText("Mobile number")).toHaveFocus();
  await press("Request my username");
  await expect.element(getByRole("alert")).toMatchTextContent("Too many attempts");
  await press("Request my username");
  await expect.element(getByRole("status")).toMatchTextContent("your clinic will contact you");
  // The number was typed into the sign-in form and never again, so it has survived the change of
  // forms and a refusal.
  expect(sent.at(-1)?.init?.body).toBe('{"phone":"٠٧٠٠٥٥٥٠١٠١"}');
  await press("Back to sign-in");
  // Coming back puts the focus on the username, which still has the spaces it was typed with.
  await expect.element(getByLabelText("Username")).toHaveFocus();
  await expect.element(getByLabelText("Username")).toHaveValue(" sara101 ");
});

test("on a tablet that patients share, the browser offers nobody what the one before has typed", async () => {
  answerPortal({});
  const { getByRole } = await openPortal({ path: "/portal/login", children: <SignInPage /> });
  // It reads every input of the document, so a field added later without "off" fails the test too.
  const remembered = () => [...document.querySelectorAll("input")].map((field) => field.autocomplete);
  await expect.poll(remembered).toEqual(["off", "off"]);
  await getByRole("button", { name: "Forgot your username?" }).click();
  // Polled, because the one field of the other form replaces the two only after the click has been
  // handled.
  await expect.poll(remembered).toEqual(["off"]);
});
