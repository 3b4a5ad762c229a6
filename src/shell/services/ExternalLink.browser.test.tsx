/*
 * Checks which clicks the link opens through `window.open`, which it leaves to the browser, and
 * which addresses it refuses to link to. A listener on the window tells the first two apart, since
 * it runs after the component's own handler.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { ExternalLink } from "./ExternalLink.tsx";

const open = vi.spyOn(window, "open");
/** Returns true for a click that the browser itself would have followed. */
const followed = vi.fn((event: MouseEvent) => {
  // An unprevented event means that the component left the click alone. Preventing it here keeps
  // the browser from leaving the test page.
  if (!event.defaultPrevented) event.preventDefault();
  else return false;
  return true;
});

beforeEach(() => {
  open.mockReset().mockReturnValue({ opener: window } as Window);
  followed.mockClear();
  // The middle button fires `auxclick` instead of `click`, so both are needed.
  for (const press of ["click", "auxclick"] as const) window.addEventListener(press, followed);
});

afterEach(() => {
  for (const press of ["click", "auxclick"] as const) window.removeEventListener(press, followed);
});

test.each([
  ["a plain click is opened by the app", {}, true],
  ["a held Control key is left to the browser", { modifiers: ["Control"] }, false],
  ["a held Shift key is left to the browser", { modifiers: ["Shift"] }, false],
  ["the middle button is left to the browser", { button: "middle" }, false],
] as const)("%s", async (_what, press, isOurs) => {
  await render(<ExternalLink href="/terms">Terms</ExternalLink>);
  await page
    .getByRole("link")
    .click({ ...press, modifiers: [...("modifiers" in press ? press.modifiers : [])] });
  expect(open.mock.calls).toEqual(isOurs ? [["/terms", "_blank"]] : []);
  expect(followed).toHaveLastReturnedWith(!isOurs);
});

// Browsers drop leading spaces, tabs and letter case when they read a scheme, so the second
// address is still a script.
test.each([
  "javascript:alert(1)",
  " JaVa\tScript:alert(1)",
  "data:text/html,<p>",
  "file:///etc/passwd",
  "",
  null,
])("%j is no link", async (href) => {
  await render(<ExternalLink href={href}>Site</ExternalLink>);
  // Found by text, because an anchor without `href` doesn't have the link role.
  const link = page.getByText("Site");
  await expect.element(link).not.toHaveAttribute("href");
  await link.click();
  expect(open).not.toHaveBeenCalled();
});

// The given `rel` wins, while `target` is still filled in. A `tel:` address calls the handler but
// not `window.open`.
test("the caller's own attributes count, and so does the click handler", async () => {
  const onClick = vi.fn();
  await render(
    <ExternalLink href="tel:+9647701234567" className="phone" rel="author" onClick={onClick}>
      Call
    </ExternalLink>,
  );
  const link = page.getByRole("link");
  await expect.element(link).toHaveAttribute("rel", "author");
  await expect.element(link).toHaveAttribute("target", "_blank");
  await expect.element(link).toHaveClass("phone");
  await link.click();
  expect(onClick).toHaveBeenCalledOnce();
  expect(open).not.toHaveBeenCalled();
});
