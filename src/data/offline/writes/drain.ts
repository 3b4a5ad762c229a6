// When waiting writes are sent: one drain at a time, in one tab, in the order in which they were made, and only while
// the server says that their owner is at work here. When one has to wait longer, those behind it wait too. A write under
// way is sent by its own page, and those behind it are sent after that.
import type { StaffSession } from "../../records/session.ts";
import { apiFetch, readAnswer } from "../../requests/api-fetch.ts";
import { handleAuthLost } from "../../requests/auth-lost.ts";
import { isPageOfOther } from "../../requests/clinic-of-page.ts";
import { staffFailure } from "../../requests/request-errors.ts";
import { recoverShellSession } from "../../requests/session-hooks.ts";
import { queueCount, queueListAll, queueListUnderWay } from "../device/stored-queue.ts";
import { mayHoldUnsent } from "../device/unsent-note.ts";
import { currentScope, markScope, type OfflineScope, stayOf, workingScope } from "../scope.ts";
import { scopeFromSession } from "../session-scope.ts";
import { getSyncSnapshot, likelyOnline, setSyncing, subscribeSync } from "../sync-status.ts";
import { ANSWER_LIMIT_MS, withinLimit } from "./answer-limit.ts";
import { isAnswered } from "./answered-writes.ts";
import { rereadIdMap, trimIdMap } from "./id-map.ts";
import { refreshDepth } from "./queue-depth.ts";
import { startReplay, untilDue } from "./replay.ts";
import { getRawSource } from "./replay-lanes.ts";
import { adoptWrites, isUnderWay, noteOver, whenOver } from "./under-way.ts";

const RECHECK_MS = 20_000;
const SHOW_DEPTH_MS = 500;
/** How long a newer request is held back for the older ones, and a drain for that of another tab. */
const PATIENCE_MS = 3000;
/** No screen waits for so long. The device must have put its page to sleep, which then still holds the lock. */
const ASLEEP_MS = 3 * ANSWER_LIMIT_MS;

let running: { stay: string; end: Promise<boolean> } | null = null;
let timer: { handle: ReturnType<typeof setTimeout>; due: number; stay: string } | null = null;
/** Sending probably works now: the first write is tried at once, even if it was to wait longer. */
let isHurried = false;
/** What the last drain found out. One that asks nobody, for lack of a network, finds out nothing. */
let isSessionOver = false;

/** Sends what waits. True when nothing waits any more. Never fails. A call during a drain gets that drain's result. */
export async function drain(scope: OfflineScope | null = workingScope()): Promise<boolean> {
  if (!scope || !getRawSource()) return false;
  while (running && running.stay !== stayOf(scope)) await running.end;
  running ??= {
    stay: stayOf(scope),
    end: drainOnce(scope).finally(() => {
      running = null;
    }),
  };
  return running.end;
}

/** The same, but for what a running drain may have passed already. */
async function drainAfresh(scope = workingScope()): Promise<void> {
  await running?.end;
  await drain(scope);
}

/** The same, but tries the first write at once, even if it was to wait longer. */
export async function drainNow(scope: OfflineScope | null = workingScope()): Promise<boolean> {
  await running?.end;
  isHurried = true;
  return drain(scope);
}

/** Gives older writes the chance to go before a newer one. True when none waits any more. */
export async function sendOlderFirst(scope: OfflineScope): Promise<boolean> {
  if ((await queueCount(scope)) === 0) return true;
  const patience = new Promise<false>((resolve) => setTimeout(() => resolve(false), PATIENCE_MS));
  return Promise.race([drain(scope), patience]);
}

/**
 * Waits until everything older than this entry of the queue has been answered. False when something older has to wait:
 * then this write waits behind it.
 */
export async function isNext(scope: OfflineScope, seq: number): Promise<boolean> {
  await adoptWrites(scope);
  await sendOlderFirst(scope);
  const older = (await queueListUnderWay(scope)).filter((row) => row.seq < seq);
  await Promise.all(older.map(({ underWay }) => whenOver(underWay, ANSWER_LIMIT_MS)));
  const rows = await queueListAll(scope);
  // while the device store can't tell, something older may wait in it
  return rows ? !rows.some((row) => row.seq < seq && !isAnswered(scope, row)) : !mayHoldUnsent(scope.db);
}

export function scheduleDrain(scope: OfflineScope, ms: number): void {
  clearTimeout(timer?.handle);
  const handle = setTimeout(async () => {
    timer = null;
    await drainAfresh(scope);
    // An idle page would go on showing writes that can't be sent.
    if (isSessionOver) await handleAuthLost();
  }, ms);
  timer = { handle, due: Date.now() + ms, stay: stayOf(scope) };
}

/** Leaves a drain that is scheduled for sooner as it is. */
export function drainWithin(scope: OfflineScope, ms: number): void {
  const left = timer?.stay === stayOf(scope) ? timer.due - Date.now() : 0;
  if (left <= 0 || left > ms) scheduleDrain(scope, ms);
}

/** To be called once in a page. */
export function wireDrainTriggers(): void {
  addEventListener("online", () => void drainNow());
  // another window may have been closed
  addEventListener("focus", () => void drain());
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "visible") void drain();
  });
  let wasBlocked = false;
  subscribeSync(() => {
    const isBlocked = getSyncSnapshot().storeBlocked !== null;
    // the device store answers again
    if (wasBlocked && !isBlocked) void drain();
    wasBlocked = isBlocked;
  });
}

async function drainOnce(scope: OfflineScope): Promise<boolean> {
  let isClear = false;
  isSessionOver = false;
  try {
    await adoptWrites(scope);
    // other people's writes wait until they return
    const isHere = workingScope()?.db === scope.db;
    if (likelyOnline() && isHere) isClear = await whileNoOtherTab(scope, () => sendAll(scope));
  } catch (error) {
    console.warn("[offline] the waiting writes could not be sent", error);
  }
  isHurried = false;
  setSyncing(false);
  await refreshDepth(scope);
  const staysHere = workingScope()?.db === scope.db;
  if (!isClear && staysHere && (await queueCount(scope)) > 0) drainWithin(scope, RECHECK_MS);
  return isClear;
}

let awaited: string | null = null;

/** Goes on when the write that is under way has been answered, or its page is gone or asleep. */
async function goOnAfter(lock: string): Promise<void> {
  if (awaited === lock) return;
  awaited = lock;
  await whenOver(lock, ASLEEP_MS);
  noteOver(lock);
  if (awaited === lock) awaited = null;
  void drainAfresh();
}

/** False when another tab goes on sending for too long. */
async function whileNoOtherTab(scope: OfflineScope, run: () => Promise<boolean>): Promise<boolean> {
  if (!navigator.locks) return run();
  const patience = new AbortController();
  const timer = setTimeout(() => patience.abort(), PATIENCE_MS);
  let isRunning = false;
  try {
    return await navigator.locks.request(`tvr.drain.${scope.db}`, { signal: patience.signal }, () => {
      isRunning = true;
      return run();
    });
  } catch (error) {
    if (isRunning) throw error;
    return false;
  } finally {
    clearTimeout(timer);
  }
}

async function sendAll(scope: OfflineScope): Promise<boolean> {
  // Another tab may have stored new ids. They are read before anything is sent, so that the id of a record made now can
  // be added to them at once: the next write may need it.
  await rereadIdMap(scope);
  const replay = startReplay(scope);
  let isConfirmed = false;
  let shownAt = Date.now();
  try {
    for (;;) {
      const rows = await replay.rest();
      if (rows.length === 0) break;
      for (const row of rows) {
        if (row.underWay && isUnderWay(row)) {
          void goOnAfter(row.underWay);
          return !rows.some((other) => other.seq > row.seq && !other.underWay);
        }
        setSyncing(true);
        let pause = untilDue(row);
        if (pause && isHurried) {
          isHurried = false;
          pause = 0;
        }
        if (!pause && !isConfirmed) {
          try {
            isConfirmed = await askWhoIsHere();
            if (!isConfirmed) return false;
          } catch (error) {
            pause = await replay.postpone(row, error);
          }
        }
        if (!pause && currentScope()?.db !== scope.db) return false;
        pause ||= await replay.send(row);
        if (pause) {
          scheduleDrain(scope, pause);
          return false;
        }
        if (Date.now() - shownAt > SHOW_DEPTH_MS) {
          shownAt = Date.now();
          void refreshDepth(scope);
        }
      }
    }
    await trimIdMap(scope);
    return true;
  } finally {
    await replay.settle();
  }
}

/**
 * Asks the server who is signed in. The answer may name another scope than before, whose own writes are then sent.
 * False when the session is over, the person is still typing their code, or the operator has left the clinic of this page.
 */
async function askWhoIsHere(isRenewed = false): Promise<boolean> {
  const path = "/api/staff/session";
  const mark = markScope();
  const before = currentScope();
  const inTime = <Answer>(answer: Promise<Answer>) => withinLimit(answer, "session not confirmed");
  const response = await inTime(apiFetch(path, { cache: "no-store" }));
  if (response.status === 401) {
    if (isRenewed) return false;
    const recovery = await recoverShellSession();
    isSessionOver = recovery === "dead";
    return recovery === "refreshed" && askWhoIsHere(true);
  }
  if (!response.ok) throw staffFailure("/session", response.status);
  const session = await inTime(readAnswer<StaffSession>(response, path));
  isSessionOver = isPageOfOther(session.clinic.id);
  if (isSessionOver) return false;
  const named = scopeFromSession(session, mark);
  if (named && before && named.db !== before.db) scheduleDrain(named, 0);
  return true;
}
