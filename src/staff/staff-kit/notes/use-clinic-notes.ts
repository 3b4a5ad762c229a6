// The clinic's notes, for every screen that shows them.
import { useCallback, useEffect, useMemo, useRef } from "react";
import { highlightedNotes } from "../../../data/clinic-data/note-visibility.ts";
import { notesStore, useNotesStore } from "../../../data/clinic-data/notes-store.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export function useClinicNotes() {
  const { db, session } = useStaff();
  const viewerId = session.clinician.id;
  const { notes, loaded, error } = useNotesStore(db, viewerId);
  return {
    notes,
    highlighted: useMemo(() => highlightedNotes(notes), [notes]),
    state: loaded ? ("loaded" as const) : error ? ("failed" as const) : ("loading" as const),
    reload: useCallback(() => notesStore.refresh(db, viewerId), [db, viewerId]),
  };
}

/** All screens share one list of notes. Whoever comes back to one of them sees what colleagues have changed. */
export function useNotesOnReturn(): void {
  const { state, reload } = useClinicNotes();
  const isBack = useRef(state === "loaded");
  useEffect(() => {
    if (isBack.current) void reload();
  }, [reload]);
}
