// What the clinic has taken goes into the copies here, whatever kind of write it was: once, as the clinic has answered it, and
// only into copies of reads that began before. Later ones have it already, and perhaps what a colleague has changed since.
import type { ClinicData } from "../../api/clinic-source.ts";
import { cachePatch, cachePut } from "../device/stored-cache.ts";
import { isPendingId } from "../read-policy.ts";
import { accepts } from "../reads/revalidation.ts";
import { changesOf, type Place, type TakenWrite, withChanges } from "../reads/waiting-here.ts";
import { type OfflineScope, stayOf, workingScope } from "../scope.ts";
import { oneAfterAnother } from "./in-turn.ts";
import { DIRECT_WRITES } from "./policy/direct-writes.ts";
import type { AnswerChange } from "./policy/entry.ts";
import { WRITE_POLICY } from "./write-policy.ts";

const inTurn = <Result>({ db }: OfflineScope, change: () => Promise<Result>): Promise<Result> =>
  oneAfterAnother(`${db} copies`, change);

/** `writes` in their order. Those that waited are given before they leave the queue, so that no read misses them. */
export function keepTaken(scope: OfflineScope, writes: TakenWrite[]): Promise<void> {
  const done = writes.filter(isDone);
  if (done.length === 0) return Promise.resolve();
  const isFromQueue = done.some(({ pendingId }) => isPendingId(pendingId));
  return inTurn(scope, async () => {
    const changes = await changesOf(scope, done);
    noteLast(scope, changes);
    await changeCopies(scope, changes, isFromQueue ? done[0]?.createdAt : undefined);
  });
}

/** Some answers say that there is no such record any more, or that none was made. */
function isDone({ op, taken }: TakenWrite): boolean {
  const { realIdOf } = WRITE_POLICY[op] ?? {};
  return taken.answer !== null && realIdOf?.(taken.answer) !== null;
}

/** For a write that could not wait. `args` are those that were sent. */
export async function keepDirect(
  scope: OfflineScope | null,
  name: keyof ClinicData,
  args: unknown[],
  answer: unknown,
): Promise<void> {
  // Null says that there is no such record any more.
  const changes = answer === null ? [] : DIRECT_WRITES[name]?.(args, answer);
  if (scope && changes?.length) await keepChanges(scope, changes);
}

/** For the few writes that don't go through the data source. `key`: that of the read whose copy they change. */
export async function changeCopy<Value>(key: string, change: (value: Value) => Value): Promise<void> {
  const scope = workingScope();
  const [group = ""] = key.split("|");
  if (scope) await keepChanges(scope, [{ group, meant: key, change: (copy) => change(copy as Value) }]);
}

/** `changes`: what the clinic has just taken. */
function keepChanges(scope: OfflineScope, changes: AnswerChange[]): Promise<void> {
  const takenAt = Date.now();
  const dated = changes.map((change) => ({ ...change, takenAt }));
  noteLast(scope, dated);
  return inTurn(scope, () => changeCopies(scope, dated));
}

/** The last changes, by number. A read may have begun before them and become a copy only afterwards. */
let last: { number: number; stay: string; change: AnswerChange }[] = [];
const LAST_MAX = 500;
let taken = 0;

/** How many changes the clinic has taken, to be noted when a read begins. */
export const takenSoFar = (): number => taken;

function noteLast(scope: OfflineScope, changes: AnswerChange[]): void {
  const stay = stayOf(scope);
  const noted = changes.map((change) => ({ number: ++taken, stay, change }));
  last = [...last, ...noted].slice(-LAST_MAX);
}

/** To be called when an answer has become a copy: it may lack what the clinic has taken since the read began. */
export async function keepMissed(scope: OfflineScope, { group, key }: Place, before: number): Promise<void> {
  const missed = last.flatMap(({ number, stay, change }) => {
    const isMeant = stay === stayOf(scope) && change.group === group && accepts(change.meant, key);
    return isMeant && number > before ? { ...change, meant: key } : [];
  });
  if (missed.length > 0) await inTurn(scope, () => changeCopies(scope, missed));
}

/** Resolves when the copies have all that the clinic has taken so far. */
export async function copiesAreChanged(): Promise<void> {
  const scope = workingScope();
  if (scope) await inTurn(scope, async () => {});
}

/** `madeAt`: of records that were made here and waited. Without a network their files can still be opened. */
async function changeCopies(scope: OfflineScope, changes: AnswerChange[], madeAt?: number): Promise<void> {
  const lastAt = Math.max(...changes.map(({ takenAt = 0 }) => takenAt));
  for (const group of new Set(changes.map((change) => change.group))) {
    const ofGroup = changes.filter((change) => change.group === group);
    const change = (some: AnswerChange[]) => (copy: unknown, key: string, readAt: number) =>
      withChanges(
        some.filter(({ takenAt = 0 }) => !isLater(readAt, takenAt)),
        { group, key },
        copy,
      );
    const single = ofGroup.filter(({ meant }) => typeof meant === "string");
    const others = ofGroup.filter((change) => !single.includes(change));
    for (const key of new Set(single.map(({ meant }) => meant as string))) {
      const isKept = (await cachePatch(scope, group, key, change(single), lastAt)) > 0;
      const first =
        isKept || madeAt === undefined ? undefined : withChanges(single, { group, key }, undefined);
      if (first !== undefined) await cachePut(scope, group, key, first, madeAt);
    }
    if (others.length > 0) await cachePatch(scope, group, () => true, change(others), lastAt);
  }
}

/** A time in the future is from before the device's clock was set back. */
const isLater = (readAt: number, takenAt: number) => readAt > takenAt && readAt <= Date.now();
