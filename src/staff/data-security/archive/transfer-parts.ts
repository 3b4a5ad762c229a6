// What an archive's transfer is made of: where it reads, where it writes, and what it tells about itself.

/** What a source or a destination lacks while it can't be used: the connection to it, or a server in order. */
export type Missing = "connection" | "server";

/** A source or a destination that can't be used for now fails with this. It is asked again until it can. */
export class OutOfReach extends Error {
  override name = "OutOfReach";
  readonly missing: Missing;
  constructor(message: string, missing: Missing) {
    super(message);
    this.missing = missing;
  }
}

/** The source of an archive. */
export type ArchiveFetcher = {
  /** The member's size, or null when there is no such member. */
  head(member: string): Promise<number | null>;
  /** The bytes from `first` to `last`, both included. Fails with an abort error when the signal fires. */
  getRange(member: string, first: number, last: number, signal: AbortSignal): Promise<Uint8Array>;
};

/** The destination of an archive. It also keeps the resume state, so that an interrupted transfer can go on. */
export type ArchiveSink = {
  /** Prepares a member of this size. What it already holds stays. */
  begin(member: string, size: number): Promise<void>;
  /** May fail once the signal fires. The bytes are then written again later. */
  writeAt(member: string, offset: number, bytes: Uint8Array, signal: AbortSignal): Promise<void>;
  /** The SHA-256 of what is stored there, in lower-case hexadecimal. */
  hashRange(member: string, offset: number, length: number): Promise<string>;
  finalize(member: string): Promise<void>;
  readState(): Promise<string | null>;
  writeState(text: string): Promise<void>;
  /** Throws away the members and the resume state. */
  purge(): Promise<void>;
};

export type TransferPhase = "idle" | "planning" | "running" | "paused" | "done" | "cancelled" | "error";

/** A new record at every change. */
export type TransferProgress = {
  phase: TransferPhase;
  bytesDone: number;
  /** 0 until the manifest has been read. */
  bytesTotal: number;
  membersDone: number;
  membersTotal: number;
  /** So many of the clinic's files are not in the archive. */
  lostFiles: number;
  /** After a cancel: what was at the destination before is still there. It may be the whole archive. */
  isKept: boolean;
  /** Somebody wanted to cancel it, and that failed. */
  isNotCancelled: boolean;
  /** The source has the clinic's records only in part, or changed. There is no use in trying again. */
  isSourceDamaged: boolean;
  /** Nothing can be moved until this is back. */
  missing: Missing | null;
  /** The members that are being moved right now. */
  active: string[];
  /** Failed tries of a range. */
  retries: number;
  /** Failed checks of content. */
  refusals: number;
  error: string | null;
  /** The folder, as the person knows it. */
  directory: string | null;
};

export const IDLE_PROGRESS: TransferProgress = {
  phase: "idle",
  bytesDone: 0,
  bytesTotal: 0,
  membersDone: 0,
  membersTotal: 0,
  lostFiles: 0,
  isKept: false,
  isNotCancelled: false,
  isSourceDamaged: false,
  missing: null,
  active: [],
  retries: 0,
  refusals: 0,
  error: null,
  directory: null,
};

export const isMoving = ({ phase }: TransferProgress): boolean => phase === "running" || phase === "planning";

/** Without a folder it failed before it began. */
export const canGoOn = ({ phase, directory }: TransferProgress): boolean =>
  phase === "paused" || (phase === "error" && directory !== null);
