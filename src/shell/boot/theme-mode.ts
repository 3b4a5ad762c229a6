// Light or dark mode, in the root element's `data-theme`. Inline scripts in the static pages (`stampTheme`,
// `stampStaffTheme`) set it before the first paint. On staff pages the chosen staff theme decides the mode, on other
// pages the mode that was chosen last.
import { useEffect } from "react";
import { deviceStorage } from "../../data/device-storage.ts";

export type ThemeMode = "light" | "dark";
export type StaffThemeId = (typeof STAFF_THEME_IDS)[number];

/** In the order in which the staff are offered them. */
export const STAFF_THEME_IDS = ["sapphire", "navy", "onyx", "graphite", "plum", "emerald"] as const;
export const DEFAULT_STAFF_THEME: StaffThemeId = "sapphire";
export const LIGHT_STAFF_THEMES: readonly string[] = ["sapphire"];
/** No longer offered. A stored choice may still name them; it then counts as the default theme. */
export const RETIRED_STAFF_THEMES: readonly string[] = ["pearl"];

/** Raised on the window after every change of the mode, with the mode as its detail. */
export const THEME_MODE_EVENT = "tvr-thememode";

const MODE_KEY = "tvr_theme";
const STAFF_THEME_KEY = "dc_palette";
const FADE_MS = 320;
const GUARD_MS = 8000;

export function isStaffThemeId(value: unknown): value is StaffThemeId {
  return (STAFF_THEME_IDS as readonly unknown[]).includes(value);
}

export function staffThemeMode(theme: string): ThemeMode {
  return LIGHT_STAFF_THEMES.includes(theme) ? "light" : "dark";
}

export function isStaffAppPath(path: string = location.pathname): boolean {
  return path === "/app" || path.startsWith("/app/");
}

/** The mode of a stored staff theme. Retired themes were light, and unknown ones count as dark. */
function storedThemeMode(theme: string): ThemeMode {
  return RETIRED_STAFF_THEMES.includes(theme) ? "light" : staffThemeMode(theme);
}

/** The mode of a page outside the staff app. Throws when storage is blocked. */
function pageMode(): ThemeMode {
  const chosen = localStorage.getItem(MODE_KEY);
  if (chosen === "light" || chosen === "dark") return chosen;
  const theme = localStorage.getItem(STAFF_THEME_KEY);
  if (theme) return storedThemeMode(theme);
  return window.matchMedia?.("(prefers-color-scheme: dark)").matches ? "dark" : "light";
}

function setMode(mode: ThemeMode): void {
  document.documentElement.dataset.theme = mode;
}

function writeModeCookie(mode: ThemeMode): void {
  // biome-ignore lint/suspicious/noDocumentCookie: it is written before the first paint, when nothing asynchronous may run
  document.cookie = `${MODE_KEY}=${mode}; path=/; max-age=31536000; SameSite=Lax`;
}

function keepModeCookie(mode: ThemeMode): void {
  try {
    writeModeCookie(mode);
  } catch {
    // cookies are refused: the mode still counts for this page
  }
}

/** Runs in the head of every page. */
export function stampTheme(): void {
  try {
    const mode = pageMode();
    setMode(mode);
    writeModeCookie(mode);
  } catch {
    setMode("light");
  }
}

/** Runs at the start of every staff page's body. */
export function stampStaffTheme(): void {
  try {
    const theme = localStorage.getItem(STAFF_THEME_KEY);
    const mode = theme ? storedThemeMode(theme) : "light";
    setMode(mode);
    document.documentElement.dataset.tvrStaffTheme = "stamp";
    writeModeCookie(mode);
  } catch {
    // the mode that `stampTheme` has set stays
  }
}

export function resolveStaffTheme(): { theme: StaffThemeId; mode: ThemeMode } | null {
  if (typeof document === "undefined") return null;
  const stored = deviceStorage.read(STAFF_THEME_KEY);
  const theme = isStaffThemeId(stored) ? stored : DEFAULT_STAFF_THEME;
  const mode = staffThemeMode(theme);
  setMode(mode);
  keepModeCookie(mode);
  return { theme, mode };
}

/** Does the work of `stampStaffTheme` when a staff page is entered from another page of the app. */
export function applyStaffThemeDefault(): "off" | "already" | "stamped" {
  if (typeof document === "undefined") return "off";
  const root = document.documentElement;
  if (root.dataset.tvrStaffTheme) return "already";
  resolveStaffTheme();
  root.dataset.tvrStaffTheme = "twin";
  return "stamped";
}

let fadeTimer: ReturnType<typeof setTimeout> | undefined;

/** Switches the mode with a short cross-fade. `persist: false` doesn't change the stored mode of the other pages. */
export function applyThemeMode(mode: ThemeMode, { persist = true }: { persist?: boolean } = {}): void {
  if (typeof document === "undefined") return;
  const root = document.documentElement;
  if (!window.matchMedia?.("(prefers-reduced-motion: reduce)").matches) {
    root.classList.add("theme-fade");
    clearTimeout(fadeTimer);
    fadeTimer = setTimeout(() => root.classList.remove("theme-fade"), FADE_MS);
  }
  setMode(mode);
  if (persist) deviceStorage.write(MODE_KEY, mode);
  keepModeCookie(mode);
  window.dispatchEvent(new CustomEvent<ThemeMode>(THEME_MODE_EVENT, { detail: mode }));
}

export function ensureThemeStamp(): void {
  if (typeof document === "undefined" || document.documentElement.dataset.theme) return;
  if (isStaffAppPath()) {
    resolveStaffTheme();
    return;
  }
  let mode: ThemeMode = "light";
  try {
    mode = pageMode();
  } catch {
    // storage blocked: light
  }
  setMode(mode);
  keepModeCookie(mode);
}

export function getThemeMode(): ThemeMode {
  return typeof document !== "undefined" && document.documentElement.dataset.theme === "dark"
    ? "dark"
    : "light";
}

/** Restores the mode when other code removes it during the page's first seconds. Renders nothing. */
export function ThemeRestamp(): null {
  useEffect(() => {
    ensureThemeStamp();
    const watch = new MutationObserver(ensureThemeStamp);
    watch.observe(document.documentElement, { attributeFilter: ["data-theme"] });
    const end = setTimeout(() => watch.disconnect(), GUARD_MS);
    return () => {
      clearTimeout(end);
      watch.disconnect();
    };
  }, []);
  return null;
}
