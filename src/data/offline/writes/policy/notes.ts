import type { Note } from "../../../records/chart.ts";
import type { Id } from "../../../records/session.ts";
import { addFirst, changeOfPatient } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { listOf, text } from "./values.ts";

type AddArgs = [
  patientId: Id,
  body: string,
  visibility?: Note["visibility"],
  options?: Partial<Pick<Note, "visitFrom" | "visitTo" | "forReception" | "sharedWith">>,
];

export const addAnnotation = {
  refAt: 3,

  label: ([, body]: AddArgs) => `Note · ${text(body).slice(0, 60)}`,

  async prepare([patientId, body, visibility, options]: AddArgs, { scope, session, newId }: WriteContext) {
    const note: Note = {
      id: newId,
      patientId: text(patientId),
      authorId: text(session?.clinician.id),
      authorName: text(session?.clinician.fullName),
      body: text(body),
      visibility: visibility || "private",
      visitFrom: options?.visitFrom ?? null,
      visitTo: options?.visitTo ?? null,
      createdAt: new Date().toISOString(),
      forReception: Boolean(options?.forReception),
      sharedWith: options?.sharedWith ?? [],
    };
    return {
      result: note,
      // A patient's notes are read oldest first, the clinic's newest first.
      async change() {
        await changeOfPatient(scope, "getAnnotations", patientId, (notes) => [...listOf(notes), note]);
        await addFirst(scope, "getAllAnnotations", note);
      },
    };
  },

  listedIn: ["getAnnotations", "getAllAnnotations"] as const,
  realIdOf: (note: Note | null) => note?.id ?? null,
};
