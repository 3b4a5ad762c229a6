// A colleague was faster: the clinic has refused a change, because it would have replaced a text that its writer hasn't
// seen. They read that text first, and the next save replaces it.
import { isSame } from "../../data/is-same.ts";

/** Also for the other places where a colleague's text has to be seen before it is replaced. */
export const THEIR_TEXT = {
  en: (text: string) =>
    `Not saved yet. A colleague has written meanwhile: “${text}”. Save again to replace it.`,
  ar: (text: string) => `لم يُحفظ بعد. كتب أحد زملائك في هذه الأثناء: «${text}». احفظ مرة أخرى ليحلّ نصّك محلّه.`,
};

/** `typed` is what the person has changed, and `known` the texts that they have seen. Null texts of a record are empty. */
export function overtakenBy<Fields extends object>(
  stored: object,
  typed: Partial<Fields>,
  known: readonly Fields[],
): { from: Fields; fields: Fields; error: Error } {
  const names = Object.keys(known[0] ?? {});
  const present = Object.fromEntries(names.map((name) => [name, stored[name as never] ?? ""])) as Fields;
  const theirs = Object.keys(typed)
    .map((name) => name as keyof Fields)
    .filter((name) => !known.some((fields) => isSame(fields[name], present[name])))
    .map((name) => present[name]);
  const error = new Error("A colleague was faster → 409", {
    cause: { messageEn: THEIR_TEXT.en(theirs.join(" · ")), messageAr: THEIR_TEXT.ar(theirs.join(" · ")) },
  });
  return { from: present, fields: { ...present, ...typed }, error };
}
