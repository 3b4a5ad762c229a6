/*
 * Builds a note from queued arguments and places it in two kinds of kept answers: the patient's
 * own notes and the clinic-wide list. The caller gets a note from the same builder, under the same
 * pending id.
 */
import type { Note } from "../../../records/chart.ts";
import type { Id } from "../../../records/session.ts";
import { addedFirst, asTaken, changedOfPatient, withNew } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type AddArgs = [
  patientId: Id,
  body: string,
  visibility?: Note["visibility"],
  options?: Partial<Pick<Note, "visitFrom" | "visitTo" | "forReception" | "sharedWith">>,
];

const TEXTS: (keyof Note)[] = ["patientId", "authorId", "body"];

/**
 * Without a session the author's id and name are empty texts, and an absent or empty visibility
 * becomes "private", so a note is not shown more widely than was asked.
 */
const noteOf = (
  [patientId, body, visibility, options]: AddArgs,
  { session, newId, at }: WriteContext,
): Note => ({
  id: newId,
  patientId: text(patientId),
  authorId: text(session?.clinician.id),
  authorName: text(session?.clinician.fullName),
  body: text(body),
  visibility: visibility || "private",
  visitFrom: options?.visitFrom ?? null,
  visitTo: options?.visitTo ?? null,
  createdAt: at,
  forReception: Boolean(options?.forReception),
  sharedWith: options?.sharedWith ?? [],
});

export const addAnnotation = {
  refAt: 3,

  label: ([, body]: AddArgs) => `Note · ${text(body).slice(0, 60)}`,

  changes(args: AddArgs, context: WriteContext) {
    // Built once, so that both lists get the same record.
    const note = asTaken(noteOf(args, context), context);
    return [
      // A patient's notes are read oldest first, the clinic's newest first.
      changedOfPatient("getAnnotations", note.patientId, (notes) => withNew(notes, note, "last", TEXTS)),
      addedFirst("getAllAnnotations", note, TEXTS),
    ];
  },

  answer: noteOf,

  realIdOf: (note: Note | null) => note?.id ?? null,
};
