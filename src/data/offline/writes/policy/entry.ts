// What the device must know about a write that may wait for the network.
import type { ClinicData } from "../../../api/clinic-source.ts";
import type { Id, StaffSession } from "../../../records/session.ts";
import type { OfflineScope } from "../../scope.ts";

export type WriteContext = {
  scope: OfflineScope;
  /** As this device last read it: provisional records name its person as their author. */
  session: StaffSession | null;
  /** The id under which this device knows the record that the write makes. */
  newId: Id;
};

/** What this device makes of a write that waits in the queue. No other write of the scope runs in between. */
export type PreparedWrite = {
  /** What the caller gets in place of the server's answer. */
  result: unknown;
  /** Lays the write over the copies that this device has. Left out when they stay as they are. */
  change?: () => Promise<void>;
};

/** All rules for one write that may wait. `args` are the arguments that the queue stores. */
export type WritePolicyEntry = {
  /**
   * Which argument holds the `clientRef`. It is the same at every attempt, so that a record is made once, and an old attempt
   * that reaches the server late doesn't undo a newer change.
   */
  refAt?: number;
  /** The record may be gone when the write is sent again. That counts as done. */
  isRemoval?: boolean;
  /** What the sync panel calls the write. Never fails, whatever the arguments. */
  label(args: unknown[]): string;
  prepare(args: unknown[], context: WriteContext): Promise<PreparedWrite>;
  /** Of a write that makes a record: the record's id in the server's answer. Later writes may name it. */
  realIdOf?(answer: unknown): Id | null;
  /** The reads whose copies list the new record. They get the server's id, so that later writes find the record there. */
  listedIn?: readonly (keyof ClinicData)[];
};
