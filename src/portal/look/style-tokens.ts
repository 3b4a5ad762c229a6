// The look of every portal screen, in the clinic's own colours: sizes, kinds of text, and a function for each kind of
// button, card and field. Overrides win. What these do when somebody points, presses or moves to them by keyboard is in
// `surface.css`.
import type { CSSProperties } from "react";

/** Of cards, empty states and dialogs. */
export const PP_RADIUS = 24;
/** Of buttons, fields and choices. */
export const PP_RADIUS_CTRL = 14;
/** Of panels inside a card. */
export const PP_RADIUS_INSET = 16;
/** Between the sections of a screen. */
export const PP_RHYTHM = "clamp(1.75rem, 5vh, 2.75rem)";
/** Cards and dialogs are raised. */
export const PP_CLAY_SHADOW =
  "var(--site-shadow-md), var(--site-shadow-lg), inset 0 1px 0 color-mix(in srgb, #ffffff 76%, transparent)";

/**
 * One entry for each property, as in "transform 220ms …, box-shadow 220ms …". A property that
 * isn't listed changes at once.
 */
const TRANSITION = ["transform", "box-shadow", "background-color", "border-color", "color"]
  .map((property) => `${property} 220ms cubic-bezier(0.4, 0, 0.2, 1)`)
  .join(", ");

/**
 * `size` and `leading` are names of custom properties, not values: "--site-h2" becomes
 * `var(--site-h2)`, while "24px" would make the rule invalid.
 */
const heading = (size: string, leading: string, weight: number): CSSProperties => ({
  fontFamily: "var(--font-display)",
  fontSize: `var(${size})`,
  lineHeight: `var(${leading})`,
  fontWeight: weight,
});

/**
 * Only `size` is wrapped in `var()` here. `lineHeight` is used as it comes, so it takes a whole
 * `var(…)` or a number such as 1.5, which multiplies the size of the text.
 */
const running = (size: string, lineHeight: string | number = "var(--site-leading-body)"): CSSProperties => ({
  fontFamily: "var(--font-body)",
  fontSize: `var(${size})`,
  lineHeight,
});

/**
 * `satisfies` checks the entries but keeps their own types, so `ppType.small` is known to be a
 * style and `ppType.eyebrow` a function to call. The objects are shared between screens: spread
 * them into a new one instead of changing them.
 */
export const ppType = {
  display: { ...heading("--site-h1", "--site-leading-display", 800), letterSpacing: "normal" },
  // One step below the headings of the clinic's public site.
  h1: heading("--site-h2", "--site-leading-heading", 800),
  h2: heading("--site-h3", "--site-leading-heading", 700),
  lead: running("--site-lead"),
  body: running("--site-body"),
  small: running("--site-small"),
  micro: running("--site-micro", 1.5),
  meta: {
    ...running("--site-micro", 1.5),
    fontFamily: "ui-monospace, SFMono-Regular, Menlo, monospace",
    letterSpacing: "0.01em",
  },
  // Arabic has no capitals, and its letters join, so spacing would pull words apart.
  eyebrow: (isAr: boolean): CSSProperties => ({
    fontFamily: "var(--font-body)",
    fontSize: "var(--site-eyebrow)",
    fontWeight: 800,
    color: "var(--site-gold-ink)",
    textTransform: isAr ? "none" : "uppercase",
    letterSpacing: isAr ? "normal" : "var(--site-track-eyebrow)",
  }),
} satisfies Record<string, CSSProperties | ((isAr: boolean) => CSSProperties)>;

type Look = (overrides?: CSSProperties) => CSSProperties;

/**
 * The later spread wins: `ppInset(ppType.small)` keeps the padding of 14 and gains the small text.
 * Each call makes a new object, so a caller can't change the look of others. A key given as
 * undefined still replaces the look's own value.
 */
const look =
  (own: CSSProperties): Look =>
  (overrides) => ({ ...own, ...overrides });

/**
 * Three layers, the later over the earlier: what buttons share, the `own` of one kind, the
 * overrides of one call. `ppBtnPrimary()` is 48 high instead of 44, and `ppBtnPrimary({ minHeight:
 * 60 })` is 60.
 */
const button = (own: CSSProperties): Look =>
  look({
    minHeight: 44,
    padding: "8px 16px",
    borderRadius: PP_RADIUS_CTRL,
    fontWeight: 800,
    fontSize: "var(--site-small)",
    transition: TRANSITION,
    ...own,
  });

/**
 * The unseen border takes the same room as the visible one of `ppBtnGhost`, so the two line up
 * side by side.
 */
export const ppBtnPrimary = button({
  minHeight: 48,
  background: "var(--site-grad-cta)",
  color: "var(--site-on-brand)",
  fontSize: "var(--site-body)",
  border: "1px solid transparent",
  boxShadow: "var(--site-glow-sm)",
});

export const ppBtnGhost = button({
  background: "var(--site-surface)",
  color: "var(--site-brand-deep)",
  border: "1px solid var(--site-line-strong)",
});

export const ppBtnDanger = button({
  background: "transparent",
  color: "var(--danger)",
  border: "1px solid color-mix(in srgb, var(--danger) 42%, transparent)",
});

/**
 * Also fits a link: `minHeight` has no effect on inline elements, so `inline-flex` makes it count
 * and centres the words in it.
 */
export const ppBtnText = button({
  display: "inline-flex",
  alignItems: "center",
  justifyContent: "center",
  background: "transparent",
  color: "var(--site-brand-deep)",
  border: "1px solid transparent",
  textDecoration: "none",
});

/**
 * The padding follows the window's width between its two ends: 16px at 390 (4vw would be 15.6),
 * 20px at 500, and 22px from 550 on.
 */
export const ppCard = look({
  padding: "clamp(16px, 4vw, 22px)",
  borderRadius: PP_RADIUS,
  background: "var(--site-surface)",
  border: "1px solid var(--site-line)",
  boxShadow: PP_CLAY_SHADOW,
  transition: TRANSITION,
});

export const ppInset = look({
  padding: 14,
  borderRadius: PP_RADIUS_INSET,
  background: "var(--site-wash)",
  border: "1px solid var(--site-line)",
});

export const ppEmpty = look({
  padding: "26px 18px",
  borderRadius: PP_RADIUS,
  background: "var(--site-wash)",
  border: "1px dashed var(--site-line-strong)",
  textAlign: "center",
});

/**
 * A radius far beyond half the height gives round ends whatever the size of the text. The words
 * stay on one line, so a long text widens the chip.
 */
export const ppChip = look({
  display: "inline-flex",
  alignItems: "center",
  gap: 6,
  padding: "4px 12px",
  borderRadius: 999,
  background: "var(--site-brand-soft)",
  color: "var(--site-brand-deep)",
  fontWeight: 800,
  fontSize: "var(--site-micro)",
  border: "1px solid color-mix(in srgb, var(--site-brand-deep) 12%, transparent)",
  boxShadow: "inset 0 1px 0 color-mix(in srgb, #ffffff 60%, transparent)",
  whiteSpace: "nowrap",
});

/**
 * Inline styles beat the plain rules of a style sheet, which therefore couldn't change the border
 * directly. It can set `--field-line`; while that is unset, the border has the fallback colour.
 */
export const ppInput = look({
  width: "100%",
  minHeight: 48,
  padding: "10px 14px",
  borderRadius: PP_RADIUS_CTRL,
  background: "var(--site-surface)",
  color: "var(--site-ink)",
  fontFamily: "inherit",
  fontSize: "var(--site-body)",
  // `surface.css` changes the line of the field that somebody is in.
  border: "1px solid var(--field-line, var(--site-line-strong))",
  transition: TRANSITION,
});

/**
 * A plain object, unlike the looks above: spread it to override something. Without `display:
 * "block"`, the margin below an inline label would have no effect.
 */
export const ppLabel: CSSProperties = {
  display: "block",
  marginBlockEnd: 6,
  color: "var(--site-ink)",
  fontSize: "var(--site-small)",
  fontWeight: 700,
};
