// The kept reads. They are answered by the network, else by this device's copy, whatever its age, else they fail. A
// screen that can be repainted gets a recent copy at once, and the fresh value when it comes.
import type { StaffSession } from "../records/session.ts";
import { lastMutationMs, settledWrites } from "../requests/api-fetch.ts";
import type { ClinicData } from "../sources/clinic-data.ts";
import { catchUp } from "./catch-up.ts";
import { drain, drainNow } from "./drain.ts";
import { hasUnresolvedPending, toServerIds } from "./id-map.ts";
import { idbSupported } from "./indexed-db.ts";
import { READ_POLICY, SWR_MAX_AGE_MS } from "./read-policy.ts";
import {
  isOfflineReadFailure,
  noteCacheServe,
  noteTransportFailure,
  OfflineReadUnavailableError,
} from "./read-signals.ts";
import { accepts, announceRevalidated, currentRepainter, traceRead } from "./revalidation.ts";
import { currentScope, markScope, type OfflineScope, type ScopeMark } from "./scope.ts";
import { scopeFromSession } from "./session-scope.ts";
import { cacheGet, cachePut } from "./stored-cache.ts";
import { getSyncSnapshot, likelyOnline, markReachable, markSynced, markUnreachable } from "./sync-status.ts";
import { workingScope } from "./working-scope.ts";

type Fetch<Value> = () => Promise<Value>;
type Place = { group: string; key: string };
type Copy = { value: unknown; ts: number };
/** `kept` ends when the device has the value too. */
type Answer<Value> = { value: Value; kept: Promise<void> };

/** Background reads under way, by scope and key. */
const rereads = new Set<string>();

/** Answers that came before the server had named the scope. They are kept as soon as it has. */
const early = new Map<string, { mark: ScopeMark; keep: (scope: OfflineScope) => Promise<void> }>();

export async function readThroughMethod(source: ClinicData, name: string, args: unknown[]): Promise<unknown> {
  const repainter = currentRepainter();
  const keyOf = READ_POLICY[name];
  const method = source[name as keyof ClinicData] as (...args: unknown[]) => Promise<unknown>;
  if (!keyOf || !idbSupported()) {
    traceRead({ ev: "read", name, branch: "no-policy", policy: Boolean(keyOf), idb: idbSupported() });
    return method(...args);
  }
  let known = await toServerIds(workingScope(), args);
  if (hasUnresolvedPending(known)) known = await catchUp(args);
  const place = { group: name, key: keyOf(...known) };
  // what the screen knows it by, and where the copy lies of a record that was made on this device
  const askedKey = keyOf(...args);
  const askServer = async () => {
    // the session is what everything else waits for
    if (name !== "getSession") await catchUp([]);
    return ask(place, () => method(...known));
  };

  const isOnline = likelyOnline();
  const isWatched = accepts(repainter, askedKey);
  const isOnlyHere = hasUnresolvedPending(known);
  const scope = isOnline && !isOnlyHere ? currentScope() : workingScope();
  const copy = isWatched || !isOnline || isOnlyHere ? await findCopy(scope, place, askedKey) : null;
  const isRecent = copy && Date.now() - copy.ts <= SWR_MAX_AGE_MS && copy.ts > lastMutationMs();
  const isServed = copy && (!isOnline || isOnlyHere || isRecent);
  traceRead({
    ev: "read",
    name,
    ...(scope
      ? {
          key: askedKey,
          ...describe(copy),
          online: isOnline,
          reader: repainter !== null,
          consumer: isWatched,
        }
      : { branch: "no-scope" }),
    served: isServed ? "store" : "network",
  });
  if (isServed) {
    if (isOnline && scope && !isOnlyHere) void readAgain(scope, askedKey, askServer);
    return serve(copy);
  }
  if (isOnlyHere)
    throw new OfflineReadUnavailableError(name, new Error("the record has not reached the server"));
  try {
    return (await askServer()).value;
  } catch (error) {
    if (!isOfflineReadFailure(error)) throw error;
    const last = await findCopy(workingScope(), place, askedKey);
    if (!last) throw new OfflineReadUnavailableError(name, error);
    return serve(last);
  }
}

/** For reads beside the data source. Nothing repaints them, and null, a refusal, is not kept. */
export async function readThroughOp<Value>(group: string, key: string, fetch: Fetch<Value>): Promise<Value> {
  if (!idbSupported()) return fetch();
  const place = { group, key };
  if (likelyOnline()) {
    try {
      return (await ask(place, fetch)).value;
    } catch (error) {
      if (!isOfflineReadFailure(error)) throw error;
    }
  }
  const copy = await findCopy(workingScope(), place);
  traceRead({
    ev: "read",
    name: group,
    key,
    ...describe(copy),
    reader: false,
    served: copy ? "store" : "network",
  });
  return copy ? (serve(copy) as Value) : fetch();
}

async function ask<Value>(place: Place, fetch: Fetch<Value>): Promise<Answer<Value>> {
  const scope = currentScope();
  const mark = markScope();
  const startedAt = Date.now();
  const { queuedPulse } = getSyncSnapshot();
  try {
    const value = await fetch();
    const wasAway = getSyncSnapshot().connectivity === "offline";
    markSynced();
    // no browser tells when a server is back; without the writes that wait, what it answers looks as if they were lost
    if (wasAway) void drainNow();
    const keep = async (owner: OfflineScope) => {
      // a write that was queued meanwhile shows in the copy, but not in this answer
      const isOvertaken = getSyncSnapshot().queuedPulse !== queuedPulse;
      if (value !== null && !isOvertaken) await cachePut(owner, place.group, place.key, value, startedAt);
    };
    return { value, kept: keepFor(scope, place, mark, value, keep) };
  } catch (error) {
    if (isOfflineReadFailure(error)) {
      markUnreachable();
      noteTransportFailure();
    } else markReachable();
    throw error;
  }
}

async function keepFor(
  scope: OfflineScope | null,
  { group, key }: Place,
  mark: ScopeMark,
  value: unknown,
  keep: (scope: OfflineScope) => Promise<void>,
): Promise<void> {
  if (group === "getSession") {
    const named = scopeFromSession(value as StaffSession, mark);
    if (!named) return;
    if (scope?.db !== named.db) void drain(named);
    const waiting = [...early.values()].filter(({ mark: { account, wipes } }) => {
      return account === mark.account && wipes === mark.wipes;
    });
    early.clear();
    await Promise.all([keep(named), ...waiting.map((answer) => answer.keep(named))]);
  } else if (!scope) early.set(key, { mark, keep });
  else if (currentScope()?.db === scope.db) await keep(scope);
}

async function readAgain(
  scope: OfflineScope,
  askedKey: string,
  askServer: () => Promise<Answer<unknown>>,
): Promise<void> {
  const read = `${scope.db}::${askedKey}`;
  if (rereads.has(read)) return;
  rereads.add(read);
  const tell = (result: Parameters<typeof announceRevalidated>[1]) => {
    if (currentScope()?.db === scope.db) announceRevalidated(askedKey, result);
  };
  try {
    const writesBefore = settledWrites();
    let { value, kept } = await askServer();
    // it may show the state before a write that the screen already shows
    if (writesBefore !== settledWrites()) ({ value, kept } = await askServer());
    rereads.delete(read);
    await kept;
    tell({ ok: true, value });
  } catch (error) {
    rereads.delete(read);
    if (!isOfflineReadFailure(error)) tell({ ok: false, error });
  }
}

async function findCopy(
  scope: OfflineScope | null,
  { group, key }: Place,
  otherKey = key,
): Promise<Copy | null> {
  if (!scope) return null;
  const copy = await cacheGet(scope, group, key);
  return copy || otherKey === key ? copy : cacheGet(scope, group, otherKey);
}

function serve(copy: Copy): unknown {
  noteCacheServe();
  return copy.value;
}

const describe = (copy: Copy | null) => ({
  hit: copy !== null,
  age: copy ? Date.now() - copy.ts : -1,
  dirty: copy !== null && copy.ts <= lastMutationMs(),
  mutAgo: lastMutationMs() ? Date.now() - lastMutationMs() : -1,
});
