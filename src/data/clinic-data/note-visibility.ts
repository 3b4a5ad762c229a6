// Which staff notes are highlighted, and in what order they are shown.
import type { Note, NoteVisibility } from "../records/chart.ts";

/** Not highlighted. */
export const VIS_CLOSE = "private";
/** Highlighted for colleagues. */
export const VIS_HIGHLIGHT = "shared";
/** Highlighted and kept at the top. */
export const VIS_PIN = "pinned";

/** All colleagues see these. */
export const HIGHLIGHTED: readonly NoteVisibility[] = [VIS_HIGHLIGHT, VIS_PIN];

const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

export const isHighlighted = (note: Note): boolean => HIGHLIGHTED.includes(note.visibility);

/** Pinned notes first, then the newest. */
export function sortHighlighted(notes: Note[]): Note[] {
  const isPinned = (note: Note) => Number(note.visibility === VIS_PIN);
  return notes.toSorted((a, b) => isPinned(b) - isPinned(a) || compare(b.createdAt ?? "", a.createdAt ?? ""));
}

const compare = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

export const highlightedNotes = (notes: Note[]): Note[] => sortHighlighted(notes.filter(isHighlighted));

export const isMine = (note: Note, staffId: string | null | undefined): boolean =>
  Boolean(staffId) && note.authorId === staffId;

/** A note without a readable time belongs to the earlier ones. */
export const noteBucket = (createdAt: string, now = Date.now()): "current" | "previous" =>
  now - Date.parse(createdAt) <= WEEK_MS ? "current" : "previous";

export const noteOlderThanWeek = (createdAt: string, now = Date.now()): boolean =>
  now - Date.parse(createdAt) > WEEK_MS;
