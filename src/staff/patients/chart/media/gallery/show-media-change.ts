import type { MediaItem } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { changeAnswersTo, keyOfRead } from "../../../../workspace/reads/use-read.ts";
import { notifyMediaChanged } from "../media-changed.ts";

/** Shows what the clinic has just changed of a stored file, here at once and then wherever else it is seen. */
export function showMediaChange(patientId: Id, id: Id, changes: Partial<MediaItem>): void {
  changeAnswersTo(keyOfRead("getMedia", patientId), (files: MediaItem[]) =>
    files.map((file) => (file.id === id ? { ...file, ...changes } : file)),
  );
  notifyMediaChanged(patientId);
}
