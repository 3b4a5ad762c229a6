// How a screen reads: this device's copy shows at once if there is one, then the fresh value. Answers to an earlier
// question, and answers older than the one that is shown, are ignored. A read that the server did not answer is repeated
// as soon as the server is back, and every read when somebody comes back to the page. What colleagues change all day is also
// read every half minute. So screens need nothing of their own for that, and must bear that all they read may be there anew
// at any time.
import { startTransition, useCallback, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { isSame } from "../../../data/is-same.ts";
import { onBackOnline } from "../../../data/offline/back-online.ts";
import { READ_POLICY } from "../../../data/offline/read-policy.ts";
import { type ListReadVerdict, listReadVerdict } from "../../../data/offline/reads/list-read.ts";
import {
  isOfflineReadFailure,
  NO_READ_SIGNALS,
  type ReadSignals,
  sampleReadSignals,
} from "../../../data/offline/reads/read-signals.ts";
import { isOutOfReach } from "../../../data/offline/sync-status.ts";
import { copiesAreChanged } from "../../../data/offline/writes/taken-writes.ts";
import { onReturn } from "../../../kit/on-return.ts";
import { useStaff } from "../staff-context.tsx";
import { createFreshness, type Freshness } from "./freshness.ts";
import { startPageTimer } from "./page-timer.ts";
import { useRevalidated } from "./use-revalidated.ts";

export type Read<Value> = {
  /** The answer to the present question; undefined until it is known. It stays when a later read fails. */
  value: Value | undefined;
  /** Like `value`, but until that is known it is the last answer to an earlier question. */
  last: Value | undefined;
  /** The error of the last read that ended; undefined when it succeeded. */
  failure: unknown;
  /** There is a question, but neither an answer nor a failure yet. */
  isLoading: boolean;
  signals: ReadSignals;
  /**
   * Reads again. What is shown stays until the answer comes; the promise then resolves, and never rejects. With `isAtOnce` the
   * clinic's answer is on the screen by then, for what is printed next, and this device's copy takes no part.
   */
  reload: (isAtOnce?: boolean) => Promise<void>;
  /** The same after a failure, which is no longer shown meanwhile. */
  retry: () => void;
  /**
   * To be called when the clinic has saved a write: shows what it changed, and reads again. Answers from before the write, and
   * copies without it, are then ignored. The device's copies get what the clinic has taken by themselves.
   */
  change: (update: (value: Value) => Value) => void;
};

/** A read of anything, for code that only shows how the read is going. */
export type AnyRead = Omit<Read<unknown>, "change">;

/** What the screen showed when it was left, and the question that this answered; null when that is not known. */
export type EarlierAnswer<Value> = { question: string | null; value: Value };

type State<Value> = {
  /** Who reads. Another person, or the same one at another clinic, may see something else. */
  reader: string;
  answer: EarlierAnswer<Value> | null;
  failure: { question: string; error: unknown } | null;
  signals: ReadSignals;
};

/**
 * The reads of one question, by number: the last one that was begun, and the one whose answer is shown. After a change,
 * copies and announced values may be from before it. So copies count only in reads from `copiesFrom` on, which were
 * begun when this device's copy had the change, and announced values are ignored for a while. `refused` is the last one that
 * was begun when the clinic refused to answer. It may do so before this device's copy is opened.
 */
type Turns = {
  asked: number;
  shown: number;
  refused: number;
  /** The last one that had been begun when the clinic was back. It may still end without the clinic's answer. */
  back: number;
  /** Whether the last one that ended had no answer of the clinic. */
  isUnanswered: boolean;
  copiesFrom: number;
  ignoresNews: boolean;
  /** The last one that had been begun when something was changed. */
  changed: number;
  freshness: Freshness;
};

/** The functions that read again what is on the screen. */
const shown = new Set<() => Promise<unknown>>();

/** A read on the screen, with the question that it asks. `refresh` is what the page's timer calls. */
// biome-ignore lint/suspicious/noExplicitAny: each question has answers of its own type
type ReadOnScreen = Pick<Read<any>, "reload" | "change"> & {
  question: string | null;
  refresh: () => Promise<void>;
};

const reads = new Set<ReadOnScreen>();

let stopTimer = () => {};

function noteOnScreen(read: ReadOnScreen): () => void {
  if (reads.size === 0) stopTimer = startPageTimer(reads);
  reads.add(read);
  return () => {
    reads.delete(read);
    if (reads.size === 0) stopTimer();
  };
}

/** Reads everything on the screen again, for somebody who wants to see the latest. What they have typed stays. */
export const reloadScreen = (): void => {
  for (const reload of shown) void reload();
};

/** Reads again only what answers this question, for a write that changes the answer from another part of the screen. */
export const reloadAnswersTo = (question: string): void => {
  for (const read of reads) if (read.question === question) void read.reload();
};

/** The same, when it is known how the write changes the answer: a `change` of every read that shows it. */
export const changeAnswersTo = <Value>(question: string, update: (value: Value) => Value): void => {
  for (const read of reads) if (read.question === question) read.change(update);
};

/** Whether the screen asks this question already. */
export const isOnScreen = (question: string): boolean =>
  [...reads].some((read) => read.question === question);

/** Makes `reloadScreen` call `reload` too, which must not fail. The returned function ends that. */
export function onReloadScreen(reload: () => Promise<unknown>): () => void {
  shown.add(reload);
  return () => void shown.delete(reload);
}

const newTurns = (): Turns => ({
  ...{ asked: 0, shown: 0, refused: 0, back: 0, isUnanswered: false, copiesFrom: 0, ignoresNews: false },
  changed: 0,
  freshness: createFreshness(),
});

/**
 * `question` names what is read, and no two reads share it. When the device keeps copies of the read, it is their key.
 * While it is null nothing is read, and the last answer stays.
 */
export function useRead<Value>(
  question: string | null,
  read: () => Promise<Value>,
  earlier?: EarlierAnswer<Value> | null,
): Read<Value> {
  const { session } = useStaff();
  const reader = `${session.clinic.id} ${session.clinician.id} ${session.role}`;
  const nothing = { reader, answer: null, failure: null, signals: NO_READ_SIGNALS };
  const [state, setState] = useState<State<Value>>({ ...nothing, answer: earlier ?? null });
  if (state.reader !== reader) setState(nothing);
  const latest = useRef({ question, read });
  latest.current = { question, read };
  const turns = useRef(newTurns());

  /** In a transition, so that drawing a long list does not hold up somebody who is typing. */
  const show = useCallback(
    (next: Partial<State<Value>>) => startTransition(() => setState((last) => ({ ...last, ...next }))),
    [],
  );

  const asRepainter = useRevalidated(
    (key) => key === latest.current.question,
    (key, value) => {
      const now = turns.current;
      if (now.ignoresNews) return;
      Object.assign(now, { shown: ++now.asked, copiesFrom: 0, isUnanswered: false });
      show({ answer: { question: key, value: value as Value }, failure: null });
    },
    (signals) => turns.current.ignoresNews || show({ signals }),
    (key, error) => {
      turns.current.refused = turns.current.asked;
      show({ failure: { question: key, error } });
    },
  );

  /**
   * The second way to read: asks only the clinic, for what is printed next (`isAtOnce`) and for the page's timer. No copy shows
   * meanwhile, and without an answer nothing changes.
   */
  const refresh = useCallback(async (isAtOnce = false) => {
    const draw = isAtOnce ? flushSync : startTransition;
    const { question, read } = latest.current;
    const now = turns.current;
    if (question === null) return;
    // It is read as soon as the clinic is back.
    if (isOutOfReach() && !isAtOnce) return void Object.assign(now, { isUnanswered: true });
    // Whoever comes back after a while has just had everything read again.
    if (now.freshness.isFresh() && !isAtOnce) return;
    // The timer takes no turn, so a failure that somebody waits for still shows.
    const turn = isAtOnce ? ++now.asked : now.asked;
    // What is printed next gives way only to a change: copies, and news that come meanwhile, may be older.
    const isOvertaken = () => now !== turns.current || (isAtOnce ? turn <= now.changed : turn < now.shown);
    now.freshness.noteAsked();
    try {
      const [answer, signals] = sampleReadSignals(read, { isForClinic: true });
      const value = await answer;
      now.freshness.noteEnd(!signals.servedFromCache);
      if (isOvertaken()) return;
      now.isUnanswered = signals.servedFromCache;
      if (now.isUnanswered) return;
      // Reads that are under way may still get an older copy.
      Object.assign(now, { shown: turn, copiesFrom: now.asked + 1, ignoresNews: false });
      const fresh = { answer: { question, value }, failure: null, signals: NO_READ_SIGNALS };
      draw(() => setState((last) => (isSame({ ...last, ...fresh }, last) ? last : { ...last, ...fresh })));
    } catch (error) {
      now.freshness.noteEnd(false);
      if (isOvertaken()) return;
      if (isOfflineReadFailure(error)) now.isUnanswered = true;
      else draw(() => setState((last) => ({ ...last, failure: { question, error } })));
    }
  }, []);

  /** The usual way: this device's copy shows until the clinic answers. */
  const reload = useCallback(
    async (isAtOnce = false) => {
      if (isAtOnce) return refresh(true);
      const { question, read } = latest.current;
      if (question === null) return;
      const now = turns.current;
      const turn = ++now.asked;
      now.freshness.noteAsked();
      try {
        const [answer, signals] = sampleReadSignals(() => asRepainter(read));
        const value = await answer;
        now.freshness.noteEnd(true);
        if (now !== turns.current || turn < now.shown) return;
        now.isUnanswered = signals.servedFromCache;
        if (now.isUnanswered && turn <= now.back) void reload();
        // This read began after the last change. If a copy answered it, the clinic is being asked too, and what is
        // announced then is newer than the change.
        now.ignoresNews = false;
        const isRefused = signals.servedFromCache && turn <= now.refused;
        const ended = isRefused ? { signals } : { signals, failure: null };
        if (turn < now.copiesFrom && signals.servedFromCache) return show(ended);
        Object.assign(now, { shown: turn, copiesFrom: 0 });
        show({ ...ended, answer: { question, value } });
      } catch (error) {
        now.freshness.noteEnd(false);
        if (now !== turns.current || turn !== now.asked) return;
        show({ failure: { question, error } });
        if (!isOfflineReadFailure(error)) return;
        now.isUnanswered = true;
        if (turn <= now.back) void reload();
      }
    },
    [asRepainter, refresh, show],
  );

  const retry = useCallback(() => {
    setState((last) => (last.failure ? { ...last, failure: null } : last));
    void reload();
  }, [reload]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another question or another reader needs a new read
  useEffect(() => {
    turns.current = newTurns();
    retry();
  }, [question, reader, retry]);

  useEffect(() => onReloadScreen(reload), [reload]);

  useEffect(() => onReturn(() => void (turns.current.freshness.isFresh() || reload())), [reload]);

  useEffect(
    () =>
      onBackOnline(() => {
        const now = turns.current;
        now.back = now.asked;
        if (now.isUnanswered) void reload();
      }),
    [reload],
  );

  const change = useCallback(
    (update: (value: Value) => Value) => {
      const copied = copiesAreChanged();
      // The write may have taken so long that the screen shows another patient by now.
      if (latest.current.question !== question) return;
      // The screen may have been left, and opened again with another read.
      const isLeft = ![...reads].some((read) => read.reload === reload);
      if (isLeft) return void copied.then(() => question !== null && reloadAnswersTo(question));
      const now = turns.current;
      Object.assign(now, { shown: now.asked + 1, copiesFrom: Number.POSITIVE_INFINITY, ignoresNews: true });
      now.changed = now.asked;
      void copied.then(() => {
        now.copiesFrom = Math.min(now.copiesFrom, now.asked + 1);
      });
      setState((last) => {
        const { answer } = last;
        if (answer?.question !== question) return last;
        return { ...last, answer: { ...answer, value: update(answer.value) } };
      });
      void reload();
    },
    [question, reload],
  );

  useEffect(() => noteOnScreen({ question, reload, change, refresh }), [question, reload, change, refresh]);

  const { answer, failure, signals } = state;
  const value = answer !== null && answer.question === question ? answer.value : undefined;
  const failedWith = failure !== null && failure.question === question ? failure.error : undefined;
  return {
    value,
    last: answer?.value,
    failure: failedWith,
    isLoading: question !== null && value === undefined && failedWith === undefined,
    signals,
    reload,
    retry,
    change,
  };
}

type Answer<Name extends keyof ClinicData> = Awaited<ReturnType<ClinicData[Name]>>;

/** Reads with a method of the clinic's data: `useClinicRead("getVisits", patientId)`. */
export const useClinicRead = <Name extends keyof ClinicData>(
  name: Name,
  ...args: Parameters<ClinicData[Name]>
): Read<Answer<Name>> => useClinicReadWhen(true, name, ...args);

/** The same, but reads only while `isNeeded` is true. */
export function useClinicReadWhen<Name extends keyof ClinicData>(
  isNeeded: boolean,
  name: Name,
  ...args: Parameters<ClinicData[Name]>
): Read<Answer<Name>> {
  const { db } = useStaff();
  const method = db[name] as (...args: Parameters<ClinicData[Name]>) => Promise<Answer<Name>>;
  return useRead(isNeeded ? keyOfRead(name, ...args) : null, () => method(...args));
}

/** The `question` of this read. Fresh values are announced by it, and screens keep answers under it. */
export const keyOfRead = <Name extends keyof ClinicData>(
  name: Name,
  ...args: Parameters<ClinicData[Name]>
): string => READ_POLICY[name]?.(...args) ?? JSON.stringify([name, ...args]);

/** What a list shows for this read. `count` is the number of rows after the screen's own filters. */
export function verdictOf(read: AnyRead, count = countOf(read.value)): ListReadVerdict {
  const { value, isLoading, signals, failure } = read;
  // An earlier answer is still shown, so after a later failure the list is not unknown, but old.
  return value !== undefined && failure !== undefined
    ? { ...listReadVerdict({ loaded: true, count, signals }), isOld: true }
    : listReadVerdict({ loaded: !isLoading, failure, count, signals });
}

const countOf = (value: unknown): number =>
  Array.isArray(value) ? value.length : Number(value !== undefined && value !== null);
