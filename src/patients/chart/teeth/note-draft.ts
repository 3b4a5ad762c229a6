import { TOOTH_NOTE_MAX_LEN } from "../../../data/tables/teeth.ts";

/** A tooth's note that somebody is typing. It replaces the stored notes that they have `seen`, and no other. */
export type NoteDraft = { text: string; seen: readonly string[] };

export const withSeen = ({ text, seen }: NoteDraft, stored = ""): NoteDraft => ({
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

/** What is sent of a draft. It will be the stored note, unless somebody types on until then. */
export function asSent(draft: NoteDraft, stored: string | undefined): NoteDraft {
  const text = noteWith(draft, stored).slice(0, TOOTH_NOTE_MAX_LEN);
  return withSeen({ text, seen: withSeen(draft, stored).seen }, text);
}
