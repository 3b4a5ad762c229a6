// Light or dark. The root's `data-theme` holds the mode; the stamps in the static pages set it before the first
// paint with the functions of this file, which also set it again later. On staff pages the chosen staff theme
// decides, everywhere else the mode chosen last.
import { useEffect } from "react";
import { deviceStorage } from "../../data/device-storage.ts";

export type ThemeMode = "light" | "dark";
export type StaffThemeId = (typeof STAFF_THEME_IDS)[number];

/** In the order in which the staff are offered them. */
export const STAFF_THEME_IDS = ["sapphire", "navy", "onyx", "graphite", "plum", "emerald"] as const;
export const DEFAULT_STAFF_THEME: StaffThemeId = "sapphire";
export const LIGHT_STAFF_THEMES: readonly string[] = ["sapphire"];
/** No longer offered; older choices may still name them, and they read as the default. */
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

/** Mode of a stored staff theme before it is resolved: what no theme bears any more stays as dark as it was. */
function storedThemeMode(theme: string): ThemeMode {
  return RETIRED_STAFF_THEMES.includes(theme) ? "light" : staffThemeMode(theme);
}

/** Mode of a page outside the staff app. Throws when storage is blocked. */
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
  // biome-ignore lint/suspicious/noDocumentCookie: it is also written before the first paint, which waits for nothing
  document.cookie = `${MODE_KEY}=${mode}; path=/; max-age=31536000; SameSite=Lax`;
}

function keepModeCookie(mode: ThemeMode): void {
  try {
    writeModeCookie(mode);
  } catch {
    // cookies refused: the mode still holds for this page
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
    // the mode of the head's stamp stays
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

/** Does the staff stamp's work on a staff page that was entered in-app, where no stamp runs. */
export function applyStaffThemeDefault(): "off" | "already" | "stamped" {
  if (typeof document === "undefined") return "off";
  const root = document.documentElement;
  if (root.dataset.tvrStaffTheme) return "already";
  resolveStaffTheme();
  root.dataset.tvrStaffTheme = "twin";
  return "stamped";
}

let fadeTimer: ReturnType<typeof setTimeout> | undefined;

/** Switches the mode with a short cross-fade; `persist: false` leaves the stored mode of the other pages alone. */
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

/** Puts the mode back when something removes it during the page's first seconds. Renders nothing. */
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
