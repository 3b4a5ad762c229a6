// The recovery keys that came with new archives. They lie in this page's memory only, belong to whoever is signed in, and are
// gone with the sign-out. Each is shown, also to somebody who left the screen meanwhile, until they say that they have kept
// it. Until then they are asked before the page is closed.
import { deviceStorage, readStoredObject, writeStoredObject } from "../../../data/device-storage.ts";
import { watchLosses } from "../../../data/page-losses.ts";
import { untilForgotten } from "../../../data/page-memory.ts";
import type { ExportJob } from "../../../data/records/administration.ts";
import type { Id } from "../../../data/records/session.ts";
import { createStore, useStore } from "../../../kit/store.ts";

type ReceivedKey = {
  /** Of the archive that it opens. */
  jobId: Id;
  /** As the platform wrote it. */
  display: string;
  isKept: boolean;
  /** The text of a file with the key, when the owner wants one in the archive's folder. */
  file?: string;
};

const received = createStore<readonly ReceivedKey[]>([]);

const without = (jobId: Id) => received.read().filter((key) => key.jobId !== jobId);
const change = (jobId: Id, fields: Partial<ReceivedKey>) =>
  received.write(received.read().map((key) => (key.jobId === jobId ? { ...key, ...fields } : key)));

/** When a request is repeated, its archive gets another key, and the first one opens nothing. */
export function receiveKey(jobId: Id, display: string): void {
  untilForgotten().addEventListener("abort", () => received.write([]), { once: true });
  received.write([...without(jobId), { jobId, display, isKept: false }]);
}

/** Names the last archive whose key was kept, so that other windows, and this one after a reload, have it prepared. */
const KEPT_OF = "tvr_key_kept_of";

export function noteKept(jobId: Id): void {
  change(jobId, { isKept: true });
  deviceStorage.write(KEPT_OF, jobId);
}

/** False when the answer with the key was lost, and when the page was closed before anybody had kept it. */
export const isKeyKnown = (jobId: Id): boolean =>
  received.read().some((key) => key.jobId === jobId) || deviceStorage.read(KEPT_OF) === jobId;

/** The last key that was kept on this device is another archive's. This one's was kept elsewhere, or by nobody. */
export const isOtherKeyKept = (jobId: Id): boolean =>
  !isKeyKnown(jobId) && deviceStorage.read(KEPT_OF) !== null;

/** The archives beside which the owner wants a file with the key. The file itself is in the page's memory, and gone with it. */
const FILES_WANTED = "tvr_key_files_wanted";

const noteWanted = (jobId: Id, isWanted: boolean) =>
  writeStoredObject(FILES_WANTED, { ...readStoredObject(FILES_WANTED), [jobId]: isWanted || undefined });

/** It is written once the archive is complete, whichever screen is open by then. */
export function wantKeyFile(jobId: Id, file: string | undefined): void {
  change(jobId, { file });
  noteWanted(jobId, file !== undefined);
}

/** Null when it is wanted, but this page no longer has the key. */
export const wantedKeyFile = (jobId: Id): string | null | undefined =>
  received.read().find((key) => key.jobId === jobId)?.file ??
  (jobId in readStoredObject(FILES_WANTED) ? null : undefined);

export function forgetKey(jobId: Id): void {
  received.write(without(jobId));
  noteWanted(jobId, false);
}

export const useReceivedKeys = () => useStore(received);

const isText = (value: unknown): value is string => typeof value === "string" && value.trim() !== "";

/** Takes the key out of the answer to an export request. The job goes into a list, of which the device may keep a copy. */
export function splitAnswer(answer: ExportJob): { job: ExportJob; key: string | undefined } {
  const { recoveryKey, recovery_key, recovery, ...job } = answer as ExportJob & Record<string, unknown>;
  const key = [recoveryKey, recovery_key, Object(recovery).key].find(isText)?.trim();
  return { job: job as ExportJob, key };
}

watchLosses(() => (received.read().some(({ isKept }) => !isKept) ? { what: "key" } : null));
