// The clinic's notes as the home screen shows them.
import { useCallback, useMemo } from "react";
import { highlightedNotes } from "../../data/clinic-data/note-visibility.ts";
import { notesStore, useNotesStore } from "../../data/clinic-data/notes-store.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export function useClinicNotes() {
  const { db, session } = useStaff();
  const viewerId = session.clinician.id;
  const { notes, loaded, error } = useNotesStore(db, viewerId);
  // `loaded` outranks `error`, so a failure is reported only while there are no loaded notes.
  // `reload` has to stay the same function between renders: an effect in `HomeAttention` depends
  // on it and would run again with each new one.
  return {
    notes,
    highlighted: useMemo(() => highlightedNotes(notes), [notes]),
    state: loaded ? ("loaded" as const) : error ? ("failed" as const) : ("loading" as const),
    reload: useCallback(() => notesStore.refresh(db, viewerId), [db, viewerId]),
  };
}
