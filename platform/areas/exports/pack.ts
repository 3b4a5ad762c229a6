// Writes the files of an export. That takes long, so it is done on another thread wherever possible.
import type { ExportJob } from "../../../src/data/records/administration.ts";
import { FLUSHED_AT_ONCE } from "../../core/flush.ts";
import type { Source } from "../../core/own-thread.ts";
import { noteDigests } from "../../core/uploads.ts";
import { writeBackup } from "./backup.ts";
import { filesOf, type Scope } from "./records.ts";
import { isSoundHere } from "./sound-files.ts";
import { writeArchive } from "./write-archive.ts";

type Order = {
  job: Pick<ExportJob, "id" | "scope">;
  scope: Scope;
  /** Null for a backup, which isn't sealed. */
  sealingKey: Uint8Array | null;
};

/** One file. A zip backup is one, a sealed archive is several, fetched one by one. */
export type Member = { name: string; fileKey: string };

export type Packed = {
  members: Member[];
  sealingKey: Order["sealingKey"];
  /** How many files a backup lacks. An archive's manifest tells that itself. */
  lostFiles: number;
};

/** Begins a file and answers a function that writes it piece by piece. */
export type AddMember = (name: string) => (bytes: Uint8Array) => void;

/** The files stay unfinished until the job names them. When it fails, it leaves none behind. */
export function pack(source: Source, order: Order): Packed {
  const { job, scope, sealingKey } = order;
  const { files } = source;
  const members: Member[] = [];
  const add: AddMember = (name) => {
    const fileKey = crypto.randomUUID();
    members.push({ name, fileKey });
    files.writeUnfinished(fileKey, new Uint8Array());
    let unflushed = 0;
    return (bytes) => {
      files.appendUnfinished(fileKey, bytes);
      unflushed += bytes.length;
      if (unflushed < FLUSHED_AT_ONCE) return;
      files.flushUnfinished([fileKey]);
      unflushed = 0;
    };
  };
  const removeMembers = () => {
    for (const { fileKey } of members) files.removeUnfinished(fileKey);
  };
  const unknown = new Map<string, string>();
  const missing: string[] = [];
  function* clinicFiles() {
    for (const file of filesOf(source, scope)) {
      if (!file.found) missing.push(file.key);
      if (file.isUnknown && file.found) unknown.set(file.key, file.found.sha256);
      yield file;
    }
  }
  try {
    // Everything is read as it is at one moment, while others go on writing.
    let lostFiles = 0;
    source.store.snapshot(() => {
      if (sealingKey) writeArchive(source, job, scope, clinicFiles(), sealingKey, add);
      else lostFiles = writeBackup(source, scope, clinicFiles(), add);
    });
    // This waits for whoever is writing just then.
    if (unknown.size > 0) noteDigests(source, unknown);
    // A picture that was cleaned meanwhile isn't as the records of that moment say. It happens once to each.
    if (missing.some((key) => isSoundHere(source, key))) {
      removeMembers();
      return pack(source, order);
    }
    files.flushUnfinished(members.map(({ fileKey }) => fileKey));
    return { members, sealingKey, lostFiles };
  } catch (error) {
    removeMembers();
    throw error;
  }
}
