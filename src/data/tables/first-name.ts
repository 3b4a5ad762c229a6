// What somebody is called by. "عبد" alone means slave and "أم" mother, so names of several words stay whole.
import { BEGIN_NAMES, END_NAMES, lettersOf } from "./names-agree.ts";

/** With the title. Where a family name begins with "ال", it comes too: too long is never wrong. */
export function firstName(fullName: string): string {
  const words = fullName.trim().split(/\s+/);
  const last = words.findIndex((word, index) => {
    const letters = lettersOf(word);
    const next = lettersOf(words[index + 1] ?? "");
    return letters.length > 1 && !BEGIN_NAMES.has(letters) && !next.startsWith("ال") && !END_NAMES.has(next);
  });
  return words.slice(0, last < 0 ? undefined : last + 1).join(" ");
}
