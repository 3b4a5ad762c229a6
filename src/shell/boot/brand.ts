// The product's mark, name and colours.

export const TAVRIN_ACCENT = "#1D5FD6";
export const TAVRIN_ACCENT_DEEP = "#123E93";

/** The mark, in a view box of 96 × 96: three uprights on one base. */
export const TAVRIN_MARK_PATH =
  "M10 22a10 10 0 0 1 20 0V52a4 4 0 0 0 8 0V22a10 10 0 0 1 20 0V52a4 4 0 0 0 8 0V22a10 10 0 0 1 20 0V60a24 24 0 0 1-24 24H34a24 24 0 0 1-24-24Z";
export const TAVRIN_WORDMARK = "تافرين · Tavrin";

/** Easings: the first for everything that enters, the second for what leaves. */
export const TAVRIN_EASE_STANDARD = "cubic-bezier(0.4, 0, 0.2, 1)";
export const TAVRIN_EASE_EXIT = "cubic-bezier(0.4, 0, 1, 1)";

export const TAVRIN_INTRO_BG_LIGHT = "#F5F8FC";
export const TAVRIN_INTRO_BG_DARK = "#0A1A38";
export const TAVRIN_INTRO_INK_LIGHT = "#101E35";
export const TAVRIN_INTRO_INK_DARK = "#E7EEFB";

export const TAVRIN_INTRO_ENTER_MS = 820;
export const TAVRIN_INTRO_EXIT_MS = 240;
/** The exit starts after this time at the earliest, when the entry is over, so that the mark doesn't jump … */
export const TAVRIN_INTRO_FLOOR_MS = 860;
/** … and after this time at the latest, even if the app isn't ready. */
export const TAVRIN_INTRO_READY_CAP_MS = 1600;

/** The root attribute that decides whether the launch intro shows, and the value that shows it. */
export const INTRO_FLAG_ATTR = "data-tvr-intro";
export const INTRO_FLAG_RUN = "run";
