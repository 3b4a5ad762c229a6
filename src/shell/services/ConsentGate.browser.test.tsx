/*
 * Runs the gate and its lazily loaded dialog in a real browser against a stubbed `fetch`. Most
 * tests render a gate, let the stub say that consent is needed, and then swap the stub's answer
 * before pressing the button, so the order of those steps matters. The direction of the root
 * element chooses the dialog's language and is set anew before each test.
 */
import { StrictMode } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "vitest-browser-react";
import {
  type SessionRecoveryResult,
  setShellNavigate,
  setShellSessionRecovery,
} from "../../data/requests/session-hooks.ts";
import { ConsentGate } from "./ConsentGate.tsx";

const api = vi.fn<typeof fetch>();
const log = vi.spyOn(console, "error");
const root = document.documentElement;

beforeEach(() => {
  root.dir = "ltr";
  log.mockReset().mockReturnValue();
  // Each call builds its own response, because a body can be read only once.
  api.mockReset().mockImplementation(async () => Response.json({ needed: true }));
  vi.stubGlobal("fetch", api);
});

afterEach(() => {
  vi.unstubAllGlobals();
  root.removeAttribute("dir");
});

const dialog = page.getByRole("dialog");
const box = page.getByRole("checkbox");
const button = page.getByRole("button", { name: /Agree|Saving/ });
const asked = () =>
  api.mock.calls.map(([path, init]) => `${init?.method ?? "GET"} ${String(path).split("?", 1)[0]}`);

// Only the boolean `true` brings the dialog. Unreadable or odd answers pass silently, while an
// error status or a failed request is logged once.
test.each([
  ["the text true", () => Response.json({ needed: "true" }), []],
  ["nothing readable", () => new Response("<p>"), []],
  ["null", () => Response.json(null), []],
  ["an error", () => new Response("", { status: 500 }), ["[ConsentGate] GET failed", "staff", 500]],
  [
    "not at all",
    () => Promise.reject(new TypeError("gone")),
    ["[ConsentGate] GET error", "staff", expect.any(Error)],
  ],
])("a server that answers %s keeps nobody out", async (_what, answer, logged) => {
  // Holds back the patient gate's answer until the test calls `ask`.
  let ask = () => {};
  api.mockImplementation(async (path) => {
    if (path === "/api/staff/consent") return answer();
    await new Promise<void>((resolve) => (ask = resolve));
    return Response.json({ needed: true });
  });
  await render(
    <>
      <ConsentGate kind="staff" />
      <ConsentGate kind="patient" />
    </>,
  );
  // The second gate's answer comes later; when it shows, the first gate has read its own.
  ask();
  await expect.element(dialog).toHaveAttribute("data-consent-gate", "patient");
  expect(log.mock.calls).toEqual(logged.length ? [logged] : []);
});

const pressed = vi.fn();
/**
 * `StrictMode` mounts effects twice, so the gate's cleanup and the dialog's closing and reopening
 * are exercised too. The `key` makes React replace the button when the name changes, which gives
 * an element drawn after the dialog opened.
 */
const Screen = ({ name }: { name: string }) => (
  <StrictMode>
    <ConsentGate kind="patient" />
    <input aria-label="Search" />
    <button key={name} type="button" onClick={pressed}>
      {name}
    </button>
  </StrictMode>
);

test("the page behind can't be used until the person has agreed, even when it draws anew", async () => {
  const shortcut = vi.fn();
  let answer = (_: Response) => {};
  // `answer` holds the resolver of the latest request. An earlier one belongs to the effect that
  // `StrictMode` already cleaned up, and its result would be ignored.
  api.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const { rerender } = await render(<Screen name="Save" />);
  const search = page.getByLabelText("Search").element() as HTMLElement;
  // The focus has to be here before the dialog opens, because closing the dialog must bring it
  // back to this field.
  search.focus();
  answer(Response.json({ needed: true }));
  await expect.element(box).toHaveFocus();
  document.addEventListener("keydown", shortcut);

  await rerender(<Screen name="Delete" />);
  const behind = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "Delete");
  behind?.focus();
  search.focus();
  await expect.element(box).toHaveFocus();
  const { x = 0, y = 0 } = behind?.getBoundingClientRect() ?? {};
  // A hit test just inside the new button must find the dialog lying over it.
  expect(document.elementFromPoint(x + 2, y + 2)?.closest("dialog")).toBe(dialog.element());
  // While the button is disabled, the dialog has four stops, three links and the box, so five Tabs
  // go all the way round and past the start.
  for (const key of ["{Tab}", "{Escape}", "{Escape}", "{Shift>}{Tab}{/Shift}", "{Tab}{Tab}{Tab}{Tab}{Tab}"]) {
    await userEvent.keyboard(key);
    expect(dialog.element().contains(document.activeElement)).toBe(true);
  }
  await expect.element(dialog).toBeVisible();
  // The dialog stops each key event on its way up, so this listener on the document hears none.
  expect(shortcut).not.toHaveBeenCalled();
  document.removeEventListener("keydown", shortcut);

  // an older web view closes it all the same
  (dialog.element() as HTMLDialogElement).close();
  // The `close` event comes a moment later and its listener opens the dialog again.
  await expect.element(box).toHaveFocus();

  api.mockImplementation(async () => Response.json({ ok: true }));
  await box.click();
  await button.click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(search).toBe(document.activeElement);
  await page.getByRole("button", { name: "Delete" }).click();
  expect(pressed).toHaveBeenCalledOnce();
  expect(asked().at(-1)).toBe("POST /api/portal/consent");
});

test("the dialog says when the agreement was not saved, and the next press sends it again", async () => {
  await render(<ConsentGate kind="staff" />);
  await expect.element(button).toBeDisabled();
  await box.click();
  await expect.element(button).toBeEnabled();
  await box.click();
  await expect.element(button).toBeDisabled();
  // The third click leaves the box ticked for the sending below.
  await box.click();

  let answer = (_: Response) => {};
  // Keeps the request pending, so that the saving state can be seen.
  api.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  await button.click();
  await expect.element(button).toMatchTextContent("Saving…");
  // A direct DOM click, since the locator's own click would wait for an enabled button. The
  // disabled button ignores it, as the list of requests at the end shows.
  (button.element() as HTMLElement).click();
  answer(new Response("", { status: 400 }));
  await expect.element(page.getByRole("alert")).toMatchTextContent("Couldn't save — please try again.");
  await expect.element(box).toBeChecked();
  // Disabling the button took its focus away. Getting it back is what lets Enter send again below.
  await expect.element(button).toHaveFocus();

  // An empty 204 is enough, because `agree` looks only at `ok`.
  api.mockImplementation(async () => new Response(null, { status: 204 }));
  await userEvent.keyboard("{Enter}");
  await expect.element(dialog).not.toBeInTheDocument();
  expect(asked()).toEqual(["GET /api/staff/consent", "POST /api/staff/consent", "POST /api/staff/consent"]);
});

test("a person whose session was lost gets from the dialog to the sign-in", async () => {
  const navigate = vi.fn();
  setShellNavigate(navigate);
  // An undetermined recovery leaves the person in the dialog with the alert. Only `dead` leads to
  // the sign-in.
  const recover = vi.fn(async () => "undetermined" as SessionRecoveryResult);
  setShellSessionRecovery(recover);
  await render(<ConsentGate kind="staff" />);
  await box.click();
  api.mockImplementation(async () => new Response("", { status: 401 }));
  await button.click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  expect(recover).toHaveBeenCalledOnce();
  expect(navigate).not.toHaveBeenCalled();

  recover.mockResolvedValue("dead");
  await button.click();
  await expect.poll(() => navigate.mock.calls).toEqual([["/login"]]);
  // The hooks live outside the component, so they would stay set for later tests.
  setShellNavigate(null);
  setShellSessionRecovery(null);
});

test("the dialog is in Arabic unless the page reads from left to right", async () => {
  // A missing `dir` is not `ltr`, so the dialog falls back to Arabic.
  root.removeAttribute("dir");
  await render(<ConsentGate kind="staff" />);
  await expect.element(dialog).toHaveAttribute("dir", "rtl");
  await expect.element(dialog).toHaveAccessibleName("الموافقة على الشروط مطلوبة");
  const links = [...dialog.element().querySelectorAll("a")];
  expect(links.map((link) => `${link.textContent} ${link.getAttribute("href")}`)).toEqual([
    "شروط الاستخدام /terms",
    "سياسة الخصوصية /privacy",
    "اتفاقية الخدمة /terms#agreement",
  ]);
});

test("a finger can press each link", async () => {
  await render(<ConsentGate kind="staff" />);
  await expect.element(dialog).toBeVisible();
  // `offsetHeight` is the laid-out height in pixels, so this depends on the dialog's stylesheet.
  // The smallest link decides.
  const heights = [...dialog.element().querySelectorAll("a")].map((link) => link.offsetHeight);
  expect(Math.min(...heights)).toBeGreaterThanOrEqual(44);
});
