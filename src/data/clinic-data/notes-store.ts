// The clinic's staff notes: one list for every screen of the page, loaded once for the person signed in. A changed
// visibility shows at once and is taken back when the server refuses it.
import { useEffect, useSyncExternalStore } from "react";
import { isOfflineReadFailure } from "../offline/reads/read-signals.ts";
import type { Note } from "../records/chart.ts";

/** What the store needs of the staff data source. */
export type NotesSource = {
  getAllAnnotations(): Promise<Note[]>;
  getAnnotations(patientId: string): Promise<Note[]>;
  setAnnotationVisibility(id: string, visibility: Note["visibility"]): Promise<Note>;
  dismissAnnotation(id: string): Promise<unknown>;
  showAnnotationAgain(id: string): Promise<Note>;
};

export type NotesState = {
  /** The signed-in person whose notes these are. */
  identityKey: string | null;
  notes: Note[];
  /** Has loaded once. */
  loaded: boolean;
  /** The last load failed. */
  error: boolean;
};

const NO_NOTES: Note[] = [];
const emptyFor = (identityKey: string | null): NotesState => ({
  identityKey,
  notes: NO_NOTES,
  loaded: false,
  error: false,
});

let state = emptyFor(null);
const listeners = new Set<() => void>();

/** The notes as the server has them. */
let known = NO_NOTES;
/** The last change of each note's visibility, until it is saved or refused. It is shown over `known`. */
const asked = new Map<string, { visibility: Note["visibility"]; saved: Promise<Note | null> }>();

let firstLoad: Promise<void> | null = null;
let startedLoads = 0;
/** Number of the load whose answer is shown. */
let shownLoad = 0;
/** Counts the changes made here. A load that began before the last one may lack it, and is repeated. */
let changes = 0;

function publish(next: NotesState): void {
  state = next;
  for (const listener of listeners) listener();
}

function show(notes: Note[], change: Partial<NotesState> = {}): void {
  known = notes;
  const shown = notes.map((note) => {
    const { visibility = note.visibility } = asked.get(note.id) ?? {};
    return visibility === note.visibility ? note : { ...note, visibility };
  });
  publish({ ...state, ...change, notes: shown });
}

/** Shows what the clinic has saved. */
function showSaved(change: (notes: Note[]) => Note[]): void {
  changes += 1;
  show(change(known));
}

/** Requests that are still running may have lost their session and never settle, so nothing waits for them any more. */
function forgetRunning(): void {
  firstLoad = null;
  asked.clear();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    forgetRunning();
    show(known);
  };
}

async function load(source: NotesSource, identityKey: string, failure: string): Promise<void> {
  const thisLoad = ++startedLoads;
  const changesBefore = changes;
  try {
    const notes = await source.getAllAnnotations();
    if (identityKey !== state.identityKey || thisLoad < shownLoad) return;
    if (changes !== changesBefore) return await load(source, identityKey, failure);
    shownLoad = thisLoad;
    show(notes, { loaded: true, error: false });
  } catch (error) {
    console.error(failure, error);
    if (identityKey === state.identityKey && thisLoad === startedLoads) publish({ ...state, error: true });
  }
}

/** Returns the note as it was saved, or null. */
async function sendVisibility(
  source: NotesSource,
  noteId: string,
  visibility: Note["visibility"],
): Promise<Note | null> {
  try {
    return await source.setAnnotationVisibility(noteId, visibility);
  } catch (error) {
    console.error("[notes/store] setVisibility failed", error);
    if (!isOfflineReadFailure(error)) return null;
    // The clinic may have saved it, and only the answer was lost. Its own list may lack the note now: old ones are in it
    // only while they are pinned.
    const { patientId = "" } = known.find(({ id }) => id === noteId) ?? {};
    const told = await source.getAnnotations(patientId).catch(() => NO_NOTES);
    return told.find((note) => note.id === noteId && note.visibility === visibility) ?? null;
  }
}

export const notesStore = {
  /** Starts empty for another person. */
  open(identityKey: string | null): void {
    if (identityKey === state.identityKey) return;
    forgetRunning();
    known = NO_NOTES;
    publish(emptyFor(identityKey));
  },

  async ensureLoaded(source: NotesSource, identityKey: string | null): Promise<void> {
    if (!identityKey || identityKey !== state.identityKey || state.loaded) return;
    if (firstLoad) return firstLoad;
    const running = load(source, identityKey, "[notes/store] load failed").finally(() => {
      if (firstLoad === running) firstLoad = null;
    });
    firstLoad = running;
    return running;
  },

  refresh: (source: NotesSource, identityKey: string): Promise<void> =>
    load(source, identityKey, "[notes/store] refresh failed"),

  /** Reads them again if a screen shows them. */
  async refreshShown(source: NotesSource): Promise<void> {
    const { identityKey } = state;
    if (identityKey && listeners.size > 0) await notesStore.refresh(source, identityKey);
  },

  noteAdded(note: Note, identityKey: string): void {
    notesStore.notesChanged((notes) => [note, ...notes.filter(({ id }) => id !== note.id)], identityKey);
  },

  /** For what another part of the page has saved, such as a patient's chart. */
  notesChanged(change: (notes: Note[]) => Note[], identityKey: string): void {
    if (identityKey === state.identityKey) showSaved(change);
  },

  /** False when the note keeps its old visibility. Shown at once, but sent after earlier changes of the same note. */
  async setVisibility(
    source: NotesSource,
    identityKey: string,
    noteId: string,
    visibility: Note["visibility"],
  ): Promise<boolean> {
    if (identityKey !== state.identityKey) return false;
    const send = () => sendVisibility(source, noteId, visibility);
    const earlier = asked.get(noteId)?.saved;
    const change = {
      visibility,
      saved: earlier ? earlier.then(() => (identityKey === state.identityKey ? send() : null)) : send(),
    };
    asked.set(noteId, change);
    show(known);
    const saved = await change.saved;
    if (identityKey === state.identityKey) {
      if (asked.get(noteId) === change) asked.delete(noteId);
      if (saved)
        showSaved((notes) => notes.map((note) => ([noteId, saved.id].includes(note.id) ? saved : note)));
      else show(known);
    }
    return saved !== null;
  },

  /** False when the note could not be dismissed or was gone already. */
  async dismissNote(source: NotesSource, identityKey: string, noteId: string): Promise<boolean> {
    if (identityKey !== state.identityKey) return false;
    try {
      const dismissed = await source.dismissAnnotation(noteId);
      if (identityKey !== state.identityKey) return false;
      if (!dismissed) {
        await notesStore.refresh(source, identityKey);
        return false;
      }
      showSaved((notes) => notes.filter(({ id }) => id !== noteId));
      return true;
    } catch (error) {
      console.error("[notes/store] dismiss failed", error);
      if (!isOfflineReadFailure(error)) return false;
      // the clinic may have done it, and only the answer was lost
      await notesStore.refresh(source, identityKey);
      return identityKey === state.identityKey && !known.some(({ id }) => id === noteId);
    }
  },

  /** For a note that the person has hidden from themselves. Null when it is gone for everybody, or no answer came. */
  async showAgain(source: NotesSource, identityKey: string, noteId: string): Promise<Note | null> {
    try {
      const note = await source.showAnnotationAgain(noteId);
      const isNewer = (other: Note) => other.createdAt > note.createdAt;
      notesStore.notesChanged((notes) => {
        const others = notes.filter(({ id }) => id !== noteId);
        return [...others.filter(isNewer), note, ...others.filter((other) => !isNewer(other))];
      }, identityKey);
      return note;
    } catch (error) {
      console.error("[notes/store] showing again failed", error);
      return null;
    }
  },
};

/** The notes of the person signed in, loaded when a screen first asks for them. */
export function useNotesStore(source: NotesSource, identityKey: string | null): NotesState {
  const shown = useSyncExternalStore(subscribe, () => state);
  useEffect(() => {
    notesStore.open(identityKey);
    void notesStore.ensureLoaded(source, identityKey);
  }, [source, identityKey]);
  // The store may still hold the notes of the person before: don't show them.
  return shown.identityKey === identityKey ? shown : emptyFor(identityKey);
}
