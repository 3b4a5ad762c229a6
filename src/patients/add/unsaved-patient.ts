// A patient who was not saved, as somebody learned on another screen: the form has him again when it opens next.
import { forget, recall, remember } from "../../data/page-memory.ts";
import type { Duplicate } from "./DuplicateNotice.tsx";
import type { PatientFields } from "./patient-fields.ts";

export type Unsaved = { fields: PatientFields; duplicate: Duplicate | null };

const KEY = "add:unsaved";
/** Later the form would be taken for an empty one, and one patient's history for another's. */
const LIFETIME_MS = 120_000;

export const keepUnsaved = (unsaved: Unsaved): void => remember(KEY, unsaved);
export const recallUnsaved = (): Unsaved | null => recall(KEY, LIFETIME_MS);
export const forgetUnsaved = (): void => forget(KEY);
