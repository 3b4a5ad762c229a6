/*
 * Mounts the toggle in a real browser, presses it, then turns `isAr` round on the same mounted
 * button to read the other pair of texts.
 */
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { LangToggle } from "./LangToggle.tsx";

test("offers the other language in its own words, and leaves the switch to its caller", async () => {
  const onClick = vi.fn();
  const { rerender } = await render(<LangToggle isAr onClick={onClick} data-testid="header-lang" />);
  const toggle = page.getByTestId("header-lang");
  await expect.element(toggle).toHaveAccessibleName("Switch to English");
  await toggle.click();
  expect(onClick).toHaveBeenCalledOnce();
  await expect.element(toggle).toMatchTextContent("EN");
  // Without `data-testid` in the new props, only the role and the Arabic name find it.
  await rerender(<LangToggle isAr={false} onClick={onClick} />);
  await expect.element(page.getByRole("button", { name: "التبديل إلى العربية" })).toMatchTextContent("AR");
});
