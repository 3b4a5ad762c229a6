/*
 * Checks switching and restoring the mode on the real root element, storage and cookie of a
 * browser. These outlive a test, so the attribute, the classes and the storage are reset before
 * each one. Only the timeouts are faked: the tests step through the fade and the guard period by
 * hand, while mutation observers and promises run as usual.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { applyThemeMode, getThemeMode, THEME_MODE_EVENT, ThemeRestamp } from "./theme-mode.ts";

const root = document.documentElement;

beforeEach(() => {
  localStorage.clear();
  delete root.dataset.theme;
  root.className = "";
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function askForReducedMotion(reduced: boolean): void {
  // Any other query, such as the one for a dark colour scheme, doesn't match.
  vi.spyOn(window, "matchMedia").mockImplementation(
    (query) => ({ matches: reduced && query.includes("reduced-motion") }) as MediaQueryList,
  );
}

test("a switch of the mode fades, raises an event and is stored for the next page", () => {
  askForReducedMotion(false);
  // Returns the mode as read during the event, which shows that it is set before listeners hear of
  // it.
  const heard = vi.fn((event: Event) => [(event as CustomEvent).detail, getThemeMode()]);
  window.addEventListener(THEME_MODE_EVENT, heard, { once: true });

  applyThemeMode("dark");
  expect(heard).toHaveReturnedWith(["dark", "dark"]);
  expect(localStorage.getItem("tvr_theme")).toBe("dark");
  expect(document.cookie).toContain("tvr_theme=dark");

  // 319 + 1 is the 320 ms of `FADE_MS`.
  vi.advanceTimersByTime(319);
  expect(root.classList.contains("theme-fade")).toBe(true);
  vi.advanceTimersByTime(1);
  expect(root.classList.contains("theme-fade")).toBe(false);
});

test("a staff theme's mode is not stored for other pages, and with reduced motion nothing fades", () => {
  askForReducedMotion(true);
  applyThemeMode("dark", { persist: false });
  expect(getThemeMode()).toBe("dark");
  expect(localStorage.getItem("tvr_theme")).toBeNull();
  expect(root.classList.contains("theme-fade")).toBe(false);
});

test("a mode that other code removes is restored during the first eight seconds only", async () => {
  localStorage.setItem("tvr_theme", "dark");
  await render(<ThemeRestamp />);
  expect(root.dataset.theme).toBe("dark");

  vi.advanceTimersByTime(3000);
  await removeMode();
  expect(root.dataset.theme).toBe("dark");

  // 3000 + 6000 passes the 8000 ms of `GUARD_MS`, so the observer is disconnected by now.
  vi.advanceTimersByTime(6000);
  await removeMode();
  expect(root.dataset.theme).toBeUndefined();
});

/** Ends when every earlier observer of the root element has been called. */
function removeMode(): Promise<void> {
  return new Promise((resolve) => {
    // Observers are called in the order of their creation, so this new one comes after that of
    // `ThemeRestamp`.
    const last = new MutationObserver(() => {
      last.disconnect();
      resolve();
    });
    last.observe(root, { attributeFilter: ["data-theme"] });
    delete root.dataset.theme;
  });
}
