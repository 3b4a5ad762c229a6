// Sets lines of text in a PDF. The PDF library can neither order Arabic and Latin words in one line nor choose a font for
// each, so both are done here.
import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { arabicZero } from "../../../core/arabic-zero.ts";
import { asLine, bidi, directionsOf, stretches } from "../../../core/documents/directions.ts";
import type { Style } from "../../../core/documents/look.ts";

export type Line = { runs: Run[]; width: number; style: Style };
type Run = { text: string; font: string; size: number; width: number };
type Doc = PDFKit.PDFDocument;

/** Each file has the letters of one script. */
const FILES = {
  arabic: "ibm-plex-sans-arabic/files/ibm-plex-sans-arabic-arabic",
  digits: "ibm-plex-sans-arabic/files/ibm-plex-sans-arabic-arabic",
  latin: "ibm-plex-sans-arabic/files/ibm-plex-sans-arabic-latin",
  others: "hanken-grotesk/files/hanken-grotesk-latin-ext",
};
type Script = keyof typeof FILES | "zero";

const fonts = [400, 600].flatMap((weight) => [
  ...Object.entries(FILES).map(([script, file]) => {
    const path = import.meta.resolve(`@fontsource/${file}-${weight}-normal.woff`);
    return { name: `${script} ${weight}`, bytes: readFileSync(fileURLToPath(path)) };
  }),
  { name: `zero ${weight}`, bytes: arabicZero },
]);

/** On the pages, too, Arabic digits are larger than the letters beside them. */
const LARGER: Partial<Record<Script, number>> = { digits: 1.25, zero: 1.25 };

export function addFonts(doc: Doc): void {
  for (const { name, bytes } of fonts) doc.registerFont(name, bytes);
}

export const lineHeight = ({ size }: Style): number => size * 1.5;

/** None of the fonts has them. */
const PICTURES = /[\u2300-\u2bff\u{10000}-\u{10ffff}]|\ufe0f/gu;

/** Breaks the text into lines of at most this width. */
export function setText(doc: Doc, given: string, style: Style, width = Number.POSITIVE_INFINITY): Line[] {
  const text = asLine(given.normalize("NFC").replace(PICTURES, ""));
  const { levels } = directionsOf(text);
  const line = (start: number, end: number) =>
    setLine(doc, text.slice(start, end), levels.slice(start, end), style);
  const lines: Line[] = [];
  let start = 0;
  while (start < text.length) {
    const end = endOfLine(text, start, width, (from, to) => line(from, to).width);
    lines.push(line(start, end));
    start = end;
    while (text[start] === " ") start++;
  }
  return lines;
}

/** Longer ones are measured in parts, or else a text without blanks would take minutes. */
const WORDS = / *[^ ]{1,60}/g;

/** After the last word that fits, or within a word that is longer than a line. */
function endOfLine(
  text: string,
  start: number,
  width: number,
  widthOf: (from: number, to: number) => number,
): number {
  const rest = text.slice(start);
  let end = start;
  let taken = 0;
  for (const [word] of rest.matchAll(WORDS)) {
    taken += widthOf(end, end + word.length);
    if (taken > width) break;
    end += word.length;
  }
  if (end > start) return end;
  taken = 0;
  for (const { segment } of new Intl.Segmenter().segment(rest)) {
    taken += widthOf(end, end + segment.length);
    if (end > start && taken > width) break;
    end += segment.length;
  }
  return end;
}

function setLine(doc: Doc, text: string, levels: Uint8Array, style: Style): Line {
  const scripts = scriptsOf(text);
  const cut = stretches(text, (place) => `${levels[place]} ${scripts[place]}`);
  const parts = cut.map(({ text, start }) => ({
    text,
    level: levels[start] ?? 0,
    script: scripts[start] as Script,
  }));
  const runs = inVisualOrder(parts).flatMap(({ text, level, script }) => {
    const drawn = asDrawn(text, level % 2 === 1);
    if (!drawn) return [];
    const font = `${script} ${style.isBold ? 600 : 400}`;
    const size = style.size * (LARGER[script] ?? 1);
    const width = doc.font(font, size).widthOfString(drawn, PLAIN);
    return [{ text: drawn, font, size, width }];
  });
  return { runs, width: runs.reduce((sum, run) => sum + run.width, 0), style };
}

/** Without the empty list the library lays out word by word, and Arabic words come in the wrong order. */
const PLAIN = { lineBreak: false, features: [] as PDFKit.Mixins.OpenTypeFeatures[] };

const ARABIC = /[\u0600-\u06ff\u0750-\u077f\u08a0-\u08ff\ufb50-\ufdff\ufe70-\ufefc]/;
const OTHERS = /[\u0100-\u0130\u0132-\u0151\u0154-\u024f\u1e00-\u1eff]/;
const DIGITS = /[\u0661-\u0669\u066b\u066c]/;
/** Spaces, marks on letters, and signs that join or part letters. */
const LIKE_BEFORE = /[ \u00a0\u200c\u200d]|\p{M}/u;

function scriptsOf(text: string): Script[] {
  let last: Script = "latin";
  return Array.from({ length: text.length }, (_, place) => {
    const letter = text.charAt(place);
    if (!LIKE_BEFORE.test(letter))
      last = ARABIC.test(letter) ? "arabic" : OTHERS.test(letter) ? "others" : "latin";
    return letter === "٠" ? "zero" : DIGITS.test(letter) ? "digits" : last;
  });
}

/** Turns everything round that runs from right to left, the innermost parts first. */
function inVisualOrder<Part extends { level: number }>(parts: Part[]): Part[] {
  const ordered = [...parts];
  for (let level = Math.max(...parts.map((part) => part.level)); level > 0; level--) {
    for (let start = 0; start < ordered.length; start++) {
      let end = start;
      while ((ordered[end]?.level ?? 0) >= level) end++;
      if (end > start) ordered.splice(start, end - start, ...ordered.slice(start, end).reverse());
      start = end;
    }
  }
  return ordered;
}

const INVISIBLE = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

/** The font engine itself turns what it takes for Arabic, and nothing else. */
function asDrawn(text: string, isRtl: boolean): string {
  const letters = Array.from(text.replace(INVISIBLE, ""));
  const isTurned = letters.some((letter) => ARABIC.test(letter));
  const mirrored = isRtl ? letters.map((letter) => bidi.getMirroredCharacter(letter) ?? letter) : letters;
  return (isTurned === isRtl ? mirrored : mirrored.reverse()).join("");
}

/** `x` is the left end, `y` the top of the line. */
export function drawLine(doc: Doc, { runs, style }: Line, x: number, y: number): void {
  const baseline = y + style.size * 1.09;
  doc.fillColor(style.color);
  for (const { text, font, size, width } of runs) {
    doc.font(font, size).text(text, x, baseline, { ...PLAIN, baseline: "alphabetic" });
    x += width;
  }
}

/**
 * To be called before the document ends. Programs that copy or search text turn Arabic round letter by letter, so a sign
 * that stands for several letters, such as "لا", must have them in the order in which they are seen.
 */
export function turnLigatures(doc: Doc): void {
  for (const { name } of fonts.filter((font) => font.name.startsWith("arabic"))) {
    const { _font: font } = doc.font(name) as unknown as { _font: { unicode: number[][] } };
    font.unicode = font.unicode.map((letters) => letters.toReversed());
  }
}
