// The product's mark, name and colours.

export const TAVRIN_ACCENT = "#1D5FD6";
export const TAVRIN_ACCENT_DEEP = "#123E93";

/** The mark, drawn in a view box of 96 × 96: one base that carries three uprights. */
export const TAVRIN_MARK_PATH =
  "M11 35a9 9 0 0 1 18 0V51a5 5 0 0 0 10 0V21a9 9 0 0 1 18 0V51a5 5 0 0 0 10 0V35a9 9 0 0 1 18 0V64a20 20 0 0 1-20 20H31a20 20 0 0 1-20-20Z";
export const TAVRIN_WORDMARK = "تافرين · Tavrin";

/** Easing of every entering motion, and of an exit. */
export const TAVRIN_EASE_STANDARD = "cubic-bezier(0.4, 0, 0.2, 1)";
export const TAVRIN_EASE_EXIT = "cubic-bezier(0.4, 0, 1, 1)";
