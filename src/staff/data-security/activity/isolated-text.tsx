// In a sentence that names things which people have typed, each name keeps a direction of its own. Otherwise a Latin name
// in an Arabic sentence, or the other way round, changes the order of the words around it.
import type { ReactNode } from "react";

const ISOLATES = /[\u2068\u2069]/g;
const ISOLATED = /\u2068([^\u2069]*)\u2069/;

/** Marks it as a name within a sentence that is still a plain text. */
export const isolated = (text: string): string => `\u2068${text.replace(ISOLATES, "")}\u2069`;

/** The sentence for the screen, where people can also search for it and copy it without the marks. */
export const withIsolated = (sentence: string): ReactNode[] =>
  // Every second part is a name.
  // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no other name
  sentence.split(ISOLATED).map((part, place) => (place % 2 ? <bdi key={place}>{part}</bdi> : part));
