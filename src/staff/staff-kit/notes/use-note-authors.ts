// Who wrote a note, in the reader's language. The note itself has the name in one language only.
import type { Note } from "../../../data/records/chart.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/** Called once for a list of notes. Reads the staff only while authors are shown. */
export function useNoteAuthors(areShown: boolean): (note: Note) => string {
  const { isAr } = useStaff();
  const { last: staff = [] } = useClinicReadWhen(areShown, "getStaff");
  return ({ authorId, authorName }) => {
    // Somebody who has left the clinic is not in the list.
    const author = staff.find(({ id }) => id === authorId);
    return inLanguage(author?.fullName, author?.fullNameAr, isAr) || authorName;
  };
}
