// The writes that wait for the network, and those that need somebody to look at them.
import type { Id } from "../records/session.ts";

export type QueuedWrite = {
  /** A name of the write policy. */
  op: string;
  /** As the caller gave them: they may hold ids that were made on this device. */
  args: unknown[];
  /** Milliseconds since the epoch. */
  createdAt: number;
  /** What the sync panel calls it. */
  label: string;
  /** The id under which this device knows the record that the write creates. */
  pendingId?: string;
  /** The account that made it. Missing in those of earlier versions. */
  account?: Id | undefined;
};

export type AttentionReason =
  /** The server will not take the write as it is. */
  | "refused"
  /** The server was in trouble too many times. */
  | "exhausted"
  /** No answer for a long time. The write still waits. */
  | "stuck"
  /** Made with an earlier account. Whoever comes back to the clinic looks at it before it is sent. */
  | "earlier";

export type Attention = {
  reason: AttentionReason;
  /** Of the last answer; null when there was none. */
  status: number | null;
  message: string;
  /** What the clinic says to people, when it has words for them. */
  messageAr?: string;
  messageEn?: string;
  write: QueuedWrite;
};

export type AttentionEntry = Attention & {
  id: string;
  /** Milliseconds since the epoch. */
  ts: number;
};
