import type { Note } from "../../../data/records/chart.ts";
import { useStaffNames } from "../../workspace/use-staff-names.ts";

/** Who wrote a note. Called once for a list of notes. */
export function useNoteAuthors(areShown: boolean): (note: Note) => string {
  const nameOf = useStaffNames(areShown);
  return ({ authorId, authorName }) => nameOf(authorId, authorName);
}
