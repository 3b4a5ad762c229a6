// How long a patient's message may be, and how much of a longer one is drawn at once. Letters count as people count them:
// an emoji, or an Arabic letter with its marks, is one letter but several characters.

const LETTERS = 2000;
/** Also of few letters, since marks on a letter have no end. A browser needs seconds for a word of 100,000 characters. */
const CHARACTERS = 5 * LETTERS;

/** The whole text, or as much of it as one message may have. */
export function beginningOf(text: string): string {
  if (text.length <= LETTERS) return text;
  const beginning = text.slice(0, CHARACTERS);
  let letters = 0;
  for (const { index } of new Intl.Segmenter().segment(beginning)) {
    if (letters++ === LETTERS) return beginning.slice(0, index);
  }
  return beginning;
}

/** How many more letters the message may have. Negative when it is too long already. */
export function lettersLeft(text: string): number {
  let letters = 0;
  for (const _ of new Intl.Segmenter().segment(text)) letters++;
  return Math.min(LETTERS - letters, CHARACTERS - text.length);
}

/** The text in parts that are each as long as a message may be. */
export function partsOf(text: string): string[] {
  const parts = [beginningOf(text)];
  for (let at = parts[0]?.length ?? 0; at < text.length; at += parts.at(-1)?.length ?? 0) {
    parts.push(beginningOf(text.slice(at)));
  }
  return parts;
}
