// What waits on this device shows in every answer to a read, whether the clinic gives it or a copy. The copies themselves hold
// only what the clinic has. So a write that the clinic refuses is gone from the screens by itself, and nothing has to be
// taken back. Money is looked after by `money-here.ts` in the same way.
import type { StaffSession } from "../../records/session.ts";
import { attentionList } from "../device/stored-attention.ts";
import { cacheGet, cacheList } from "../device/stored-cache.ts";
import { queueList, type WaitingWrite } from "../device/stored-queue.ts";
import type { QueuedWrite } from "../queued-write.ts";
import { PATIENT_READS, PENDING_PREFIX } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";
import { toServerIds } from "../writes/id-map.ts";
import type { AnswerChange, Shown, Taken, WriteContext } from "../writes/policy/entry.ts";
import { listOf } from "../writes/policy/values.ts";
import { WRITE_POLICY } from "../writes/write-policy.ts";
import type { ReadSignals } from "./read-signals.ts";
import { accepts } from "./revalidation.ts";

/** Where a copy lies. */
export type Place = { group: string; key: string };

/** `missing`: see `ReadSignals`. */
export type Copy = { value: unknown; ts: number } & Pick<ReadSignals, "missing">;

/** The answer with what waits. `answer` is undefined when there is none; so is the result when nothing waits that makes one. */
const withWaiting = async (
  scope: OfflineScope,
  place: Place,
  answer: unknown,
  waiting: WaitingWrite[],
): Promise<unknown> =>
  withChanges(await changesOf(scope, await writesAbout(scope, place.key, waiting)), place, answer);

/**
 * A copy with what waits. The queue is read first: what leaves it meanwhile is in the copy by then. Of a record that was made
 * here and waits there is no copy. What waits makes one.
 */
export async function copyWithWaiting(
  scope: OfflineScope,
  place: Place,
  find: () => Promise<Copy | null>,
): Promise<Copy | null> {
  const waiting = await queueList(scope);
  const copy = await find();
  const value = await withWaiting(scope, place, copy?.value, waiting);
  return value === undefined ? null : { ts: Date.now(), ...copy, value };
}

/**
 * An answer of the clinic with what waits. `before`: what waited when it was asked. What it has taken since may be missing in
 * the answer, and waits no more. So that is added too, also to `known`, which is what the clinic has.
 */
export async function answerWithWaiting(
  scope: OfflineScope,
  place: Place,
  answer: unknown,
  before: WaitingWrite[],
): Promise<{ known: unknown; shown: unknown }> {
  const waiting = await queueList(scope);
  const gone = without(
    before.map(({ write }) => write),
    waiting.map(({ write }) => write),
  );
  const taken = gone.length > 0 ? without(gone, await refusedWrites(scope)) : [];
  const known = withChanges(await changesOf(scope, taken), place, answer);
  return { known, shown: await withWaiting(scope, place, known, waiting) };
}

/** A write that is tried again gets another number in the queue. */
function without(writes: QueuedWrite[], others: QueuedWrite[]): QueuedWrite[] {
  const nameOf = ({ op, createdAt, label }: QueuedWrite) => `${op} ${createdAt} ${label}`;
  const names = new Set(others.map(nameOf));
  return writes.filter((write) => !names.has(nameOf(write)));
}

/**
 * A record that only this device knows is shown with all that was written about it, also what the clinic has refused, until
 * somebody dismisses that: it exists nowhere else.
 */
async function writesAbout(scope: OfflineScope, key: string, rows: WaitingWrite[]): Promise<QueuedWrite[]> {
  const waiting = rows.map(({ write }) => write);
  if (!key.includes(`|${PENDING_PREFIX}`)) return waiting;
  return [...(await refusedWrites(scope)), ...waiting].sort((a, b) => a.createdAt - b.createdAt);
}

/** Oldest first. */
async function refusedWrites(scope: OfflineScope): Promise<QueuedWrite[]> {
  const refused = (await attentionList(scope)).filter(({ reason }) => reason !== "stuck").reverse();
  return refused.map(({ write }) => write);
}

/** A write that the clinic has taken. */
export type TakenWrite = QueuedWrite & { taken: Taken };

/** What the writes change, in their order. */
export async function changesOf(
  scope: OfflineScope,
  writes: (QueuedWrite & Partial<TakenWrite>)[],
): Promise<AnswerChange[]> {
  if (writes.length === 0) return [];
  const [known] = await toServerIds(scope, [writes]);
  const session = await sessionHere(scope);
  return known.flatMap((write) => {
    // An argument that was left out is stored as null.
    const args = write.args.map((arg) => arg ?? undefined);
    const changes = WRITE_POLICY[write.op]?.changes?.(args, contextOf(write, scope, session)) ?? [];
    return changes.map((change) => ({ ...change, takenAt: write.taken?.at }));
  });
}

export const withChanges = (changes: AnswerChange[], { group, key }: Place, answer: unknown): unknown =>
  changes
    .filter((change) => change.group === group && accepts(change.meant, key))
    .reduce((now, { change, first }) => (now === undefined ? first : change(now, key)), answer);

/** What the caller of a write gets while it waits. `seq`: its number in the queue, where newer ones may wait by now. */
export async function answerHere(scope: OfflineScope, write: QueuedWrite, seq: number): Promise<unknown> {
  // Many answers need none of this.
  const changes = async () => {
    const rows = (await queueList(scope)).filter((row) => row.seq <= seq);
    return changesOf(
      scope,
      rows.map((row) => row.write),
    );
  };
  const shown: Shown = {
    async ofPatient(group, patientId) {
      const key = PATIENT_READS[group](patientId);
      return withChanges(await changes(), { group, key }, (await cacheGet(scope, group, key))?.value);
    },
    async record<T extends { id: string }>(group: string, id: string) {
      const [written, copies] = [await changes(), await cacheList(scope, group)];
      return copies
        .flatMap(({ key, value }) => listOf<T>(withChanges(written, { group, key }, value)))
        .find((record) => record.id === id);
    },
  };
  const [known] = await toServerIds(scope, [write]);
  return WRITE_POLICY[write.op]?.answer(known.args, contextOf(known, scope, await sessionHere(scope)), shown);
}

const sessionHere = async (scope: OfflineScope) =>
  ((await cacheGet(scope, "getSession", "getSession"))?.value ?? null) as StaffSession | null;

const contextOf = (
  { pendingId = "", createdAt, taken }: QueuedWrite & Partial<TakenWrite>,
  scope: OfflineScope,
  session: StaffSession | null,
): WriteContext => ({ scope, session, newId: pendingId, at: new Date(createdAt).toISOString(), taken });
