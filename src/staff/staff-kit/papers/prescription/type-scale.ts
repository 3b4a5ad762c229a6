// How each kind of text on a prescription or report is set. On paper, size and weight tell what matters, so that a
// black-and-white printer loses nothing.
import type { CSSProperties } from "react";

type RxType = {
  /** In points, on an A5 page. */
  pt: number;
  weight: number;
  lineHeight: number;
  /** Letter spacing and capitals, for Latin letters only: Arabic ones are joined. */
  tracking?: string;
  isSerif?: true;
  isItalic?: true;
  /** Otherwise the ink of the text around. */
  ink?: "ink" | "ink-soft";
};

const RX_TYPE_SCALE = {
  clinic: { pt: 16, weight: 700, lineHeight: 1.12, isSerif: true, ink: "ink" },
  clinicAlt: { pt: 7.5, weight: 600, lineHeight: 1.3, tracking: ".11em", ink: "ink-soft" },
  doctor: { pt: 10.5, weight: 600, lineHeight: 1.35 },
  contact: { pt: 7.5, weight: 500, lineHeight: 1.45, ink: "ink-soft" },
  /** The patient's name. */
  pname: { pt: 12.5, weight: 700, lineHeight: 1.2, isSerif: true, ink: "ink" },
  /** Their age, sex and phone, and the date. */
  pmeta: { pt: 9.5, weight: 500, lineHeight: 1.35, ink: "ink" },
  label: { pt: 6.8, weight: 800, lineHeight: 1.3, tracking: ".14em", ink: "ink-soft" },
  allergyLabel: { pt: 8, weight: 800, lineHeight: 1.4, tracking: ".12em" },
  allergyText: { pt: 10.5, weight: 700, lineHeight: 1.45 },
  /** The heading of a section. */
  sec: { pt: 8.5, weight: 800, lineHeight: 1.3, tracking: ".16em", ink: "ink" },
  /** The number of a medicine. */
  num: { pt: 11, weight: 700, lineHeight: 1.3, isSerif: true, ink: "ink" },
  /** The name of a medicine. */
  dname: { pt: 12.5, weight: 700, lineHeight: 1.25, isSerif: true, ink: "ink" },
  /** How much of it is taken, and when. */
  sig: { pt: 10.5, weight: 400, lineHeight: 1.5, ink: "ink" },
  /** What it is taken for. */
  ind: { pt: 8.5, weight: 400, lineHeight: 1.4, isItalic: true, ink: "ink-soft" },
  /** How it is taken. */
  dnote: { pt: 9.5, weight: 400, lineHeight: 1.5 },
  body: { pt: 10, weight: 400, lineHeight: 1.6 },
  foot: { pt: 9.5, weight: 600, lineHeight: 1.4 },
  micro: { pt: 7, weight: 500, lineHeight: 1.4, ink: "ink-soft" },
} satisfies Record<string, RxType>;

export type RxRole = keyof typeof RX_TYPE_SCALE;

const SERIF = "var(--font-spectral), var(--font-plex-arabic), Georgia, serif";
const SANS = "var(--font-plex-arabic), var(--font-hanken), system-ui, sans-serif";

const hasArabic = (text: string): boolean => /[\u0600-\u06ff\u0750-\u077f]/.test(text);

/** `scale` is that of the paper. `sample` is the text itself, or one in the same script. */
export function rxTypeStyle(role: RxRole, scale = 1, sample = ""): CSSProperties {
  const { pt, weight, lineHeight, tracking, isSerif, isItalic, ink }: RxType = RX_TYPE_SCALE[role];
  return {
    // A point is 4/3 px, so screen and paper show the same size.
    fontSize: `${Math.round((pt * scale * 400) / 3) / 100}px`,
    fontWeight: weight,
    lineHeight,
    fontFamily: isSerif ? SERIF : SANS,
    ...(tracking && !hasArabic(sample) && { letterSpacing: tracking, textTransform: "uppercase" }),
    ...(isItalic && { fontStyle: "italic" }),
    ...(ink && { color: `var(--${ink})` }),
  };
}

/** The mark and the style of an element with this role: `<h2 {...rxText("sec", scale, title)}>`. */
export const rxText = (role: RxRole, scale = 1, sample = "") => ({
  "data-rx-t": role,
  style: rxTypeStyle(role, scale, sample),
});
