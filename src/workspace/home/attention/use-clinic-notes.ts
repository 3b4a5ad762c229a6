// The clinic's notes as the home screen shows them.
import { useCallback, useMemo } from "react";
import { highlightedNotes } from "../../../data/sources/note-visibility.ts";
import { notesStore, useNotesStore } from "../../../data/sources/notes-store.ts";
import { useStaff } from "../../staff-context.tsx";

/**
 * An error counts as "failed" only while nothing has loaded; once `loaded` is true it wins, even
 * with an error beside it.
 */
export function useClinicNotes() {
  const { db, session } = useStaff();
  const viewerId = session.clinician.id;
  // `reload` passes the same `db` and `viewerId`, so it refreshes the notes that are read here.
  const { notes, loaded, error } = useNotesStore(db, viewerId);
  return {
    notes,
    highlighted: useMemo(() => highlightedNotes(notes), [notes]),
    state: loaded ? ("loaded" as const) : error ? ("failed" as const) : ("loading" as const),
    reload: useCallback(() => notesStore.refresh(db, viewerId), [db, viewerId]),
  };
}
