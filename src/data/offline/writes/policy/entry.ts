// What the device must know about a write that may wait for the network.
import type { Id, Iso, StaffSession } from "../../../records/session.ts";
import type { KeyMatcher } from "../../reads/revalidation.ts";
import type { OfflineScope } from "../../scope.ts";
import type { CopyGroup, PatientGroup } from "./copies.ts";

/** What the clinic answered when it took a write, and when, by this device's clock. */
export type Taken = { answer: unknown; at: number };

export type WriteContext = {
  scope: OfflineScope;
  /** As this device last read it: provisional records name its person as their author. */
  session: StaffSession | null;
  /** The id under which this device knows the record that the write makes. */
  newId: Id;
  /** When the write was made. */
  at: Iso;
  /** Missing while the clinic has not taken the write. */
  taken?: Taken | undefined;
};

/** What a write changes in what one or several reads answer. */
export type AnswerChange = {
  /** A read's method name, or a group of the read policy. */
  group: string;
  /** The keys of these reads. */
  meant: KeyMatcher;
  change: (answer: unknown, key: string) => unknown;
  /** The answer of a read that the clinic can't answer yet, because only this device knows the record. */
  first?: unknown;
  /** When the clinic took the write. Copies of reads that began later have it already. */
  takenAt?: number | undefined;
};

/** Looks up records as this device shows them, with the write that is being answered. */
export type Shown = {
  ofPatient(group: PatientGroup, patientId: Id): Promise<unknown>;
  record<T extends { id: Id }>(group: CopyGroup, id: Id): Promise<T | undefined>;
};

/** All rules for one write that may wait. `args` are the arguments that the queue stores. */
export type WritePolicyEntry = {
  /**
   * Which argument holds the `clientRef`. It is the same at every attempt, so that a record is made once, and an old attempt
   * that reaches the server late doesn't undo a newer change.
   */
  refAt?: number;
  /**
   * Which argument holds when the write was made, by the clinic's clock, for those whose day counts. Unless somebody has given
   * that time, the clinic is told only if the write has waited, perhaps overnight.
   */
  timeAt?: number;
  /** The record may be gone when the write is sent again. That counts as done. */
  isRemoval?: boolean;
  /** The write that does this too, for the same record. If it waits as well, a refusal of this one doesn't matter. */
  includedIn?: string;
  /** What the sync panel calls the write. Never fails, whatever the arguments. */
  label(args: unknown[]): string;
  /**
   * While the write waits, this shows in every answer. Once the clinic has taken it, it goes into the copies, with the fields as
   * the clinic has answered them. Money changes the copies only: while it waits, `reads/money-here.ts` looks after it. Left out
   * when the write shows nowhere.
   */
  changes?(args: unknown[], context: WriteContext): AnswerChange[];
  /** What the caller gets in place of the server's answer while the write waits. */
  answer(args: unknown[], context: WriteContext, shown: Shown): unknown;
  /** Of a write that makes a record: the record's id in the server's answer. Later writes may name it. */
  realIdOf?(answer: unknown): Id | null;
};
