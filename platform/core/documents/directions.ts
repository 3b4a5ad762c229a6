// Which parts of a text run from right to left. A text that begins with an Arabic letter does so as a whole, whatever
// the language of the document.
import bidiFactory from "bidi-js";

export const bidi = bidiFactory();

/**
 * The text in one line, without characters that no document may hold. The groups of a long number, such as a phone number,
 * are tied together: in Arabic text the last one would come first.
 */
export const asLine = (text: string): string =>
  text
    .toWellFormed()
    .replace(/[\p{Cc}\ufffe\uffff ]+/gu, " ")
    .replace(/(?<=\d{3}) (?=\d{3})/g, "\u00a0")
    .trim();

export type Directions = {
  isRtl: boolean;
  /** One for each UTF-16 unit; odd ones run from right to left. */
  levels: Uint8Array;
};

export function directionsOf(text: string): Directions {
  const { levels, paragraphs } = bidi.getEmbeddingLevels(text, "auto");
  return { isRtl: paragraphs[0]?.level === 1, levels };
}

/** Cuts the text wherever `keyAt` changes. */
export function stretches<Key>(
  text: string,
  keyAt: (place: number) => Key,
): { text: string; key: Key; start: number }[] {
  const cut: { text: string; key: Key; start: number }[] = [];
  for (let place = 0; place < text.length; place++) {
    const key = keyAt(place);
    const last = cut.at(-1);
    if (last && last.key === key) last.text += text[place];
    else cut.push({ text: text.charAt(place), key, start: place });
  }
  return cut;
}

const LRM = "\u200e";
export const RLM = "\u200f";

/**
 * One line of separate facts, such as an address and a phone number. The marks keep each fact's words together, and the
 * facts in the document's order.
 */
export function joinFacts(facts: string[], isAr: boolean): string {
  const dot = isAr ? ` ${RLM}·${RLM} ` : ` ${LRM}·${LRM} `;
  return facts.filter(Boolean).join(dot);
}

/** The text with its words in order, whatever stands around it: "10 ml" would be "ml 10" in an Arabic line. */
export function inItself(text: string): string {
  const mark = directionsOf(text).isRtl ? RLM : LRM;
  return text && mark + text + mark;
}

/** The same facts, in the order of the document's language even if the first one is in the other. */
export function listFacts(facts: string[], isAr: boolean): string {
  const joined = joinFacts(facts.map(inItself), isAr);
  return joined && (isAr ? RLM : LRM) + joined;
}

/** A phone number stays on one line and in its order. */
export const asNumber = (phone: string): string =>
  phone && LRM + phone.trim().replaceAll(" ", "\u00a0") + LRM;
