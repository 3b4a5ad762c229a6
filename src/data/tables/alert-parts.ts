// The alerts that the platform puts together are one text for readers of both languages:
// "سارة علي · Sara Ali · تغيّر الموعد · moved · 30/12/2026 · 19:00". Readers see the name and the event in their own.

const ARABIC = /[\u0600-\u06ff]/;
const LATIN = /[a-z]/i;

/** The same in Arabic and in English. */
const isPair = (arabic = "", english = "") =>
  ARABIC.test(arabic) && LATIN.test(english) && !ARABIC.test(english);

/** What an alert begins with. A name that is known in one language only stands there once. */
export const nameInAlert = (english: string, arabic: string): string =>
  isPair(arabic, english) ? `${arabic} · ${english}` : arabic || english;

/** Such a name, or any other that has two languages in it, for one reader. */
export const nameFor = (name: string, isAr: boolean): string => alertParts(name, isAr).join(" · ");

/** What happened, where the booking leads to somebody else's file. That person's name follows. */
export const ARRIVED_IN_OTHER_FILE = "وصل، والملف باسم آخر · arrived, and the file has another name";

export function alertParts(body: string, isAr: boolean): string[] {
  const parts = body.split(" · ");
  const begins = (at: number) => isPair(parts[at], parts[at + 1]);
  const event = parts.findIndex((_, at) => at > 0 && begins(at));
  // Anything else that follows the event is left as it is: people may have typed it.
  const isBeforeName = parts.slice(event, event + 2).join(" · ") === ARRIVED_IN_OTHER_FILE;
  const pairs = [0, event, isBeforeName ? event + 2 : -1].filter(begins);
  const unread = pairs.map((at) => (isAr ? at + 1 : at));
  return parts.filter((_, at) => !unread.includes(at));
}
