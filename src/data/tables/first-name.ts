// What somebody is called by. "عبد" alone means slave and "أم" mother, so names of several words stay whole.
import { BEGIN_NAMES, END_NAMES, lettersOf } from "./names-agree.ts";

/** With the title. Where a family name that begins with "ال" follows a single word, it comes too: too long is never wrong. */
export function firstName(fullName: string): string {
  const words = fullName.trim().split(/\s+/);
  const last = words.findIndex((word, index) => {
    const letters = lettersOf(word);
    if (letters.length < 2 || BEGIN_NAMES.has(letters)) return false;
    return endsName(letters) || !endsName(lettersOf(words[index + 1] ?? ""));
  });
  return words.slice(0, last < 0 ? undefined : last + 1).join(" ");
}

const endsName = (letters: string) => letters.startsWith("ال") || END_NAMES.has(letters);
