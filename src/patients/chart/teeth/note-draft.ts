/** A tooth's note that somebody is typing. `seen` are the stored notes that it stands for. */
export type NoteDraft = { text: string; seen: readonly string[] };

export const withSeen = ({ text, seen }: NoteDraft, stored: string): NoteDraft => ({
  text,
  seen: seen.includes(stored) ? seen : [...seen, stored],
});

/** What the note says, with the draft in it. If a colleague has changed the stored one meanwhile, both texts stay. */
export function noteWith(draft: NoteDraft | undefined, stored = ""): string {
  if (!draft) return stored;
  const { text, seen } = draft;
  if (seen.includes(stored) || text.includes(stored)) return text;
  return text.trim() === "" ? stored : `${text}\n${stored}`;
}
