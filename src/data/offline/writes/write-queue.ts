// Puts writes into the queue, and lets people decide about those on the attention list: try again, or dismiss.

import { signedInPerson } from "../../requests/held-session.ts";
import { attentionDelete, attentionList, attentionToQueue } from "../device/stored-attention.ts";
import { queueLetWait, queuePush } from "../device/stored-queue.ts";
import type { AttentionEntry, QueuedWrite } from "../queued-write.ts";
import { isOver, type OfflineScope, workingScope } from "../scope.ts";
import { drainNow, drainWithin } from "./drain.ts";
import { refreshDepth } from "./queue-depth.ts";

/** Time for a few more writes before the first one is sent. */
const AFTER_WRITE_MS = 1200;

export class QueueWriteFailedError extends Error {
  override readonly name = "QueueWriteFailedError";
  readonly isUnsent = true;

  constructor(op: string) {
    super(`offline queue could not durably record "${op}" — the device store did not accept the write`);
  }
}

/** Returns the write's number in the queue. */
export async function enqueue(
  scope: OfflineScope,
  write: QueuedWrite,
  isTooLate?: () => boolean,
): Promise<number> {
  const seq = await queuePush(scope, write, isTooLate);
  if (seq === null) throw new QueueWriteFailedError(write.op);
  await sendSoon(scope);
  return seq;
}

/** For a write under way that got no answer. Fails after a sign-out, which has deleted it. */
export async function letWait(scope: OfflineScope, { op }: QueuedWrite, seq: number): Promise<void> {
  if (isOver(scope)) throw new QueueWriteFailedError(op);
  await queueLetWait(scope, seq);
  await sendSoon(scope);
}

async function sendSoon(scope: OfflineScope): Promise<void> {
  await refreshDepth(scope);
  drainWithin(scope, AFTER_WRITE_MS);
}

/** Newest first. */
export async function listAttention(scope = workingScope()): Promise<AttentionEntry[]> {
  return scope ? attentionList(scope) : [];
}

/** Whether a patient who was added without a network was refused because another one has the same phone. */
export const isKnownPhone = ({ write, status }: AttentionEntry) =>
  write.op === "patients:addPatient" && status === 409;

/** Whether the write is about the record that the other one makes, such as a note about a new patient. */
export const isAbout = ({ args }: QueuedWrite, { pendingId }: QueuedWrite): boolean =>
  pendingId !== undefined && JSON.stringify(args).includes(pendingId);

/**
 * Puts the write at the end of the queue. False when it is not on the list, or still in the queue. A patient who was
 * refused for a known phone is now added anyway: families share phones, and the person who tries again has been told.
 */
export async function retryAttention(id: string, scope = workingScope()): Promise<boolean> {
  const entry = (await listAttention(scope)).find((each) => each.id === id);
  if (!scope || !entry || entry.reason === "stuck") return false;
  const write = { ...entry.write, account: signedInPerson() };
  if (isKnownPhone(entry)) write.args = [write.args[0], { createAnyway: true }];
  if (!(await attentionToQueue(scope, id, write))) return false;
  await refreshDepth(scope);
  void drainNow(scope);
  return true;
}

/** A stuck write goes on waiting: only its entry in the list is deleted. */
export async function dismissAttention(id: string, scope = workingScope()): Promise<void> {
  if (!scope) return;
  await attentionDelete(scope, id);
  await refreshDepth(scope);
}
