/*
 * Renders the kit page in a browser, once as the page of four frames and then once for each piece
 * alone. The query in the address decides which of the two appears, so each test sets it before it
 * renders.
 */
import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "vitest-browser-react";
import { KitPage } from "./KitPage.tsx";
import { PIECES } from "./pieces.tsx";

const root = document.documentElement;

afterEach(() => {
  // Drops the query, or the next test would start from this one's address.
  history.replaceState(null, "", location.pathname);
  // The frame writes to the root element and does not undo it when it unmounts.
  root.removeAttribute("dir");
  root.removeAttribute("data-theme");
});

test("shows a piece in both directions, light and dark", async () => {
  history.replaceState(null, "", "?piece=Date+picker");
  await render(<KitPage />);
  const frames = [...document.querySelectorAll("iframe")].map((frame) => new URL(frame.src).search);
  expect(frames).toEqual([
    "?piece=Date+picker&lang=ar&theme=sapphire",
    "?piece=Date+picker&lang=en&theme=sapphire",
    "?piece=Date+picker&lang=ar&theme=onyx",
    "?piece=Date+picker&lang=en&theme=onyx",
  ]);
});

test.each(Object.keys(PIECES))("%s can be looked at in Arabic on the dark theme", async (piece) => {
  // Has to be in place before rendering to catch what is logged meanwhile.
  const failed = vi.spyOn(console, "error");
  history.replaceState(null, "", `?${new URLSearchParams({ piece, lang: "ar", theme: "onyx" })}`);
  await render(<KitPage />);
  await expect.element(page.getByRole("main")).toBeVisible();
  expect(page.getByRole("main").element().childElementCount).toBeGreaterThan(0);
  expect(root.dir).toBe("rtl");
  expect(root.dataset.theme).toBe("dark");
  expect(failed).not.toHaveBeenCalled();
});
