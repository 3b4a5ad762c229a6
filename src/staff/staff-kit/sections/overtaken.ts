// A colleague was faster: the clinic has refused a change, because it would have replaced a text that its writer hasn't
// seen. They read that text first, and the next save replaces it.
import { isSame } from "../../../data/is-same.ts";

/** Also for the other places where a colleague's text has to be seen before it is replaced. They may have removed it. */
export const THEIR_TEXT = {
  en: (text: string) =>
    text
      ? `Not saved yet. A colleague has written meanwhile: “${text}”. Save again to replace it.`
      : "Not saved yet. A colleague has changed the same thing meanwhile. Save again to keep yours.",
  ar: (text: string) =>
    text
      ? `لم يُحفظ بعد. كتب أحد زملائك في هذه الأثناء: «${text}». احفظ مرة أخرى ليحلّ نصّك محلّه.`
      : "لم يُحفظ بعد. عدّل أحد زملائك الموضع نفسه في هذه الأثناء. احفظ مرة أخرى لاعتماد تعديلك.",
};

/** For whoever has typed nothing where the colleague has: they were about to publish what they haven't read. */
const UNREAD = {
  en: "Not published yet. A colleague has changed this text meanwhile. Read it here, then press the button again.",
  ar: "لم يُنشر بعد. عدّل أحد زملائك هذا النص في هذه الأثناء. اقرأه هنا ثم اضغط الزر مرة أخرى.",
};

/**
 * `typed` is what the person has changed, and `known` the record as they have seen it. Answers both as they are from now on.
 * Of the texts `bothStay` the clinic will keep the colleague's too, so nobody has to read these first.
 */
export function overtakenBy<Fields extends object>(
  stored: object,
  typed: Partial<Fields>,
  known: readonly Fields[],
  bothStay: readonly (keyof Fields)[],
): { known: Fields[]; fields: Fields; error: Error } {
  const before = known[0] ?? ({} as Fields);
  const names = Object.keys(before) as (keyof Fields)[];
  const textsOf = (record: object, some: (keyof Fields)[]) =>
    Object.fromEntries(
      some.map((name) => [name, record[name as never] ?? nothingLike(before[name])]),
    ) as Fields;
  const present = textsOf(stored, names);
  const staying = names.filter((name) => name in typed && bothStay.includes(name));
  const inTheWay = names
    .filter((name) => name in typed && !staying.includes(name))
    .filter((name) => !known.some((fields) => isSame(fields[name], present[name])));
  const theirs = inTheWay
    .map((name) => wordsIn(present[name]))
    .filter(Boolean)
    .join(" · ");
  const cause =
    inTheWay.length > 0
      ? { messageEn: THEIR_TEXT.en(theirs), messageAr: THEIR_TEXT.ar(theirs) }
      : { messageEn: UNREAD.en, messageAr: UNREAD.ar };
  const error = new Error("A colleague was faster → 409", { cause });
  return {
    known: known.map((record) => ({ ...present, ...textsOf(record, staying) })),
    fields: { ...present, ...typed },
    error,
  };
}

/** In a form a missing text is empty, and a missing number null. */
const nothingLike = (value: unknown) => (value === null || typeof value === "number" ? null : "");

/** Some fields are lists of texts. A switch has no words. */
const wordsIn = (value: unknown): string =>
  typeof value === "object" && value !== null
    ? Object.values(value).map(wordsIn).filter(Boolean).join(" · ")
    : typeof value === "boolean"
      ? ""
      : String(value ?? "");
