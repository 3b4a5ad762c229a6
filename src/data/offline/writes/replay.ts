// Sends a waiting write and decides what becomes of it. When the server has taken it, it leaves the queue. When the
// server never will, it moves to the attention list. Otherwise it waits longer.
import { toClinicTime } from "../../requests/clinic-clock.ts";
import { atClinic } from "../../requests/clinic-of-page.ts";
import { fromQueue } from "../../requests/from-queue.ts";
import { signedInPerson } from "../../requests/held-session.ts";
import { isRetryable, statusOf, wordsOf } from "../../requests/request-errors.ts";
import { expectAnswer } from "../../requests/silence.ts";
import { watchAbsence } from "../device/store-tasks.ts";
import { attentionAdd, attentionDelete, attentionList } from "../device/stored-attention.ts";
import { type QueueEntry, queueBackoff, queueListAll, queueToAttention } from "../device/stored-queue.ts";
import type { Attention, QueuedWrite } from "../queued-write.ts";
import type { TakenWrite } from "../reads/waiting-here.ts";
import type { OfflineScope } from "../scope.ts";
import { noteReach, withinLimit } from "./answer-limit.ts";
import { isAnswered, removeAnswered, removeLeftovers } from "./answered-writes.ts";
import { hasUnresolvedPending, noteServerId, toServerIds } from "./id-map.ts";
import { findReplay, isLaneRegistered, laneOf } from "./replay-lanes.ts";
import { keepTaken } from "./taken-writes.ts";
import { WRITE_POLICY } from "./write-policy.ts";

/** After this many attempts that end in a server error, a write is given up. */
const ATTEMPTS_MAX = 8;
/** After this many attempts without an answer the person is told. The write goes on waiting. */
const STUCK_AT = 15;

/** Operations of this lane are no longer sent. */
const RETIRED_LANE = "billing";

/** Storing an answer can take as long as a quick request, so those that come within this time are stored together. */
const TOGETHER_MS = 200;

const GO_ON = 0;
const LOOK_ANEW_MS = 1;

/** About 1, 2, 4 … seconds after the first, second, third … failed attempt, and never much more than a minute. */
export function backoffDelay(attempts: number): number {
  const base = Math.min(60_000, 1000 * 2 ** (attempts - 1));
  return Math.max(250, Math.round(base * (0.8 + 0.4 * Math.random())));
}

const MAX_BACKOFF_MS = 72_000;

/** The milliseconds until a write is to be tried again. */
export function untilDue({ nextAt }: QueueEntry): number {
  const left = nextAt - Date.now();
  // no write is ever told to wait longer: the device's clock was changed
  return left > MAX_BACKOFF_MS ? 0 : Math.max(0, left);
}

/** The writes of one scope, sent one after another by one drain. */
export function startReplay(scope: OfflineScope) {
  const { wasLeft } = watchAbsence();
  /** Answered writes leave the queue while the next ones are on their way. */
  const answered: (QueueEntry & { write: TakenWrite })[] = [];
  let leaving = Promise.resolve();
  let leftAt = 0;

  function take(row: QueueEntry, answer: unknown): number {
    const { write } = row;
    const createdId = WRITE_POLICY[write.op]?.realIdOf?.(answer);
    if (write.pendingId && createdId) noteServerId(scope, write.pendingId, createdId);
    answered.push({ ...row, write: { ...write, taken: { answer, at: Date.now() } } });
    if (Math.abs(Date.now() - leftAt) > TOGETHER_MS) void letGo();
    return GO_ON;
  }

  /** Resolves when the device has noted every answer so far. */
  function letGo(): Promise<void> {
    leftAt = Date.now();
    leaving = leaving.then(async () => {
      const rows = answered.splice(0);
      const seqs = rows.map(({ seq }) => seq);
      const writes = rows.map(({ write }) => write);
      const isNamed = writes.some(({ pendingId }) => pendingId);
      // Before they leave the queue, so that no read misses them.
      await keepTaken(scope, writes);
      if (rows.length) await removeAnswered(scope, seqs, isNamed);
      for (const { attempts, write } of rows) await clearStuckEntry(attempts, write);
    });
    return leaving;
  }

  async function clearStuckEntry(attempts: number, write: QueuedWrite): Promise<void> {
    if (attempts < STUCK_AT) return;
    const entry = (await attentionList(scope)).find(
      ({ reason, write: other }) =>
        reason === "stuck" && other.op === write.op && other.createdAt === write.createdAt,
    );
    if (entry) await attentionDelete(scope, entry.id);
  }

  /** Such as a request that was accepted too late, but whose patient has arrived. */
  async function isDoneLater({ seq, write }: QueueEntry): Promise<boolean> {
    const op = WRITE_POLICY[write.op]?.includedIn;
    const others = op ? await queueListAll(scope) : null;
    return !!others?.some(
      (other) => other.seq > seq && other.write.op === op && other.write.args[0] === write.args[0],
    );
  }

  async function wait({ seq }: QueueEntry, attempts: number): Promise<number> {
    const delay = backoffDelay(attempts);
    await queueBackoff(scope, seq, attempts, Date.now() + delay);
    return delay;
  }

  async function giveUp(
    row: QueueEntry,
    attention: Pick<Attention, "reason" | "message"> & Partial<Attention>,
  ): Promise<number> {
    const entry = { status: null, write: row.write, ...attention };
    if (!(await queueToAttention(scope, row.seq, entry))) return wait(row, row.attempts + 1);
    await clearStuckEntry(row.attempts, row.write);
    return GO_ON;
  }

  /**
   * Without a status the write is never given up. An attempt before its time does not count: while the server answers
   * reads but no writes, reads cause many.
   */
  async function fail(
    row: QueueEntry,
    status: number | null,
    error: unknown,
    wasEarly = false,
  ): Promise<number> {
    const message = messageOf(error);
    if (!isRetryable(status) && (await isDoneLater(row))) return take(row, undefined);
    if (!isRetryable(status)) return giveUp(row, { reason: "refused", status, message, ...wordsOf(error) });
    if (wasEarly) return Math.max(250, untilDue(row));
    const attempts = row.attempts + 1;
    if (status !== null && attempts >= ATTEMPTS_MAX) {
      return giveUp(row, { reason: "exhausted", status, message });
    }
    if (attempts === STUCK_AT) {
      await attentionAdd(scope, { reason: "stuck", status: null, message, write: row.write });
    }
    return wait(row, attempts);
  }

  return {
    /** What the clinic has not answered yet, oldest first. */
    async rest(): Promise<QueueEntry[]> {
      await letGo();
      const rows = (await queueListAll(scope)) ?? [];
      return rows.filter((row) => !isAnswered(scope, row));
    },

    /** Returns the milliseconds until it may be tried again; 0 when it has left the queue and the next one may go. */
    async send(row: QueueEntry): Promise<number> {
      const { op, account, createdAt } = row.write;
      const present = signedInPerson();
      if (account && present && account !== present) {
        return giveUp(row, { reason: "earlier", message: "made with an earlier account" });
      }
      const isEarly = untilDue(row) > 0;
      const lane = laneOf(op);
      if (lane === RETIRED_LANE) return giveUp(row, { reason: "refused", message: retiredMessage(op) });
      const replay = findReplay(op);
      if (!replay && !isLaneRegistered(op)) {
        const message = `replay lane "${lane}" never registered`;
        const attempts = row.attempts + 1;
        return attempts < ATTEMPTS_MAX ? wait(row, attempts) : giveUp(row, { reason: "exhausted", message });
      }
      if (!replay) return giveUp(row, { reason: "refused", message: `unknown operation "${op}"` });

      // an argument that was left out is stored as null, but must not be sent as null
      const given = row.write.args.map((arg) => arg ?? undefined);
      const { timeAt } = WRITE_POLICY[op] ?? {};
      // Earlier versions stored arrivals without their time.
      if (timeAt !== undefined) given[timeAt] ??= new Date(toClinicTime(createdAt)).toISOString();
      const args = await toServerIds(scope, given);
      if (hasUnresolvedPending(args)) {
        const message = "unresolved reference to a record that was never created on the server";
        return giveUp(row, { reason: "refused", message, write: { ...row.write, args } });
      }
      // While this page was away, another one may have sent it, and newer ones too.
      if (wasLeft()) return LOOK_ANEW_MS;
      try {
        const send = () => replay(...args);
        const answer = await noteReach(() =>
          expectAnswer(
            withinLimit(
              fromQueue(() => atClinic(scope.clinicId, send)),
              "replay timeout",
            ),
          ),
        );
        return take(row, answer);
      } catch (error) {
        const status = statusOf(error);
        if (status === 404 && WRITE_POLICY[op]?.isRemoval) return take(row, undefined);
        // a lost session refuses the person, not the write
        return fail(row, status === 401 ? null : status, error, isEarly);
      }
    },

    /** When the server could not be asked who is signed in, that counts like a write without an answer. */
    postpone: (row: QueueEntry, error: unknown) => fail(row, null, error, untilDue(row) > 0),

    /** Resolves when the device has noted everything that the server has taken. */
    async settle(): Promise<void> {
      await letGo();
      await removeLeftovers(scope);
    },
  };
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

const retiredMessage = (op: string) =>
  `retired operation "${op}" — the "billing" lane no longer exists; record this on the patient's invoice instead · عملية متوقفة: هذه الخانة لم تعد موجودة، سجّل المبلغ على فاتورة المريض`;
