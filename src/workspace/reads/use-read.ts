// How a screen reads: this device's copy shows at once where there is one, then the fresh value. Only answers to what is
// asked now count, the newest one last. What the network did not give is read again as soon as it is back.
import { startTransition, useCallback, useEffect, useRef, useState } from "react";
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import { READ_POLICY } from "../../data/offline/read-policy.ts";
import { type ListReadVerdict, listReadVerdict } from "../../data/offline/reads/list-read.ts";
import {
  isOfflineReadFailure,
  NO_READ_SIGNALS,
  type ReadSignals,
  sampleReadSignals,
} from "../../data/offline/reads/read-signals.ts";
import { useStaff } from "../staff-context.tsx";
import { useRevalidated } from "./use-revalidated.ts";
import { onBackOnline } from "./use-sync-status.ts";

export type Read<Value> = {
  /** The answer to what is asked now; undefined until it is known. It stays when a later read of the same fails. */
  value: Value | undefined;
  /** The same or, until it is known, the last answer to an earlier question. */
  last: Value | undefined;
  /** What the newest read failed with; undefined after one that did not. */
  failure: unknown;
  /** Something is asked, and neither answer nor failure is there. */
  isLoading: boolean;
  signals: ReadSignals;
  /** Asks again; what is shown stays until the answer. Ends with it, and never fails. */
  reload: () => Promise<void>;
  /** The same for somebody who was shown a failure: it goes at once. */
  retry: () => void;
  /**
   * For a write that the clinic has taken: shows what it changed, and asks again. Answers from before the write, and
   * this device's copies, no longer count.
   */
  change: (update: (value: Value) => Value) => void;
};

/** For what says how a read stands, whatever it reads. */
export type AnyRead = Omit<Read<unknown>, "change">;

/** What was shown when the screen was left, and the question that it answered, if that is known. */
export type EarlierAnswer<Value> = { question: string | null; value: Value };

type State<Value> = {
  /** Who reads. Another person, or the same one at another clinic, may see something else. */
  reader: string;
  answer: EarlierAnswer<Value> | null;
  failure: { question: string; error: unknown } | null;
  signals: ReadSignals;
};

/** The answers to one question. After a change, copies and announcements may be from before it. */
type Turns = { asked: number; shown: number; ignoresCopies: boolean; ignoresNews: boolean };

/** What reads all that is shown. */
const shown = new Set<() => Promise<unknown>>();

/** Asks anew for everything that is shown, for somebody who wants to see the latest. What they have typed stays. */
export const reloadScreen = (): void => {
  for (const reload of shown) void reload();
};

/** For what is read without `useRead`. `reload` must not fail. Returns the function that ends it. */
export function onReloadScreen(reload: () => Promise<unknown>): () => void {
  shown.add(reload);
  return () => void shown.delete(reload);
}

const newTurns = (): Turns => ({ asked: 0, shown: 0, ignoresCopies: false, ignoresNews: false });

/**
 * `question` tells one read from every other; for kept reads it is the key of the copy. While it is null nothing is
 * read, and the last answer stays.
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
  const latest = useRef({ question, read, state });
  latest.current = { question, read, state };
  const turns = useRef(newTurns());

  /** A long list must not hold up somebody who types on. */
  const show = useCallback(
    (next: Partial<State<Value>>) => startTransition(() => setState((last) => ({ ...last, ...next }))),
    [],
  );

  const asRepainter = useRevalidated(
    (key) => key === latest.current.question,
    (key, value) => {
      const now = turns.current;
      if (now.ignoresNews) return;
      Object.assign(now, { shown: ++now.asked, ignoresCopies: false });
      show({
        answer: { question: key, value: value as Value },
        failure: null,
        signals: NO_READ_SIGNALS,
      });
    },
    undefined,
    (key, error) => show({ failure: { question: key, error } }),
  );

  const reload = useCallback(async () => {
    const { question, read } = latest.current;
    if (question === null) return;
    const now = turns.current;
    const turn = ++now.asked;
    try {
      const [answer, signals] = sampleReadSignals(() => asRepainter(read));
      const value = await answer;
      if (now !== turns.current || turn < now.shown) return;
      // A copy is served while the clinic is asked too. What it then announces is newer than the change.
      now.ignoresNews = false;
      if (now.ignoresCopies && signals.servedFromCache) return show({ failure: null, signals });
      Object.assign(now, { shown: turn, ignoresCopies: false });
      show({ answer: { question, value }, failure: null, signals });
    } catch (error) {
      if (now === turns.current && turn === now.asked) show({ failure: { question, error } });
    }
  }, [asRepainter, show]);

  const retry = useCallback(() => {
    setState((last) => (last.failure ? { ...last, failure: null } : last));
    void reload();
  }, [reload]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is asked, and who asks, are reasons to ask anew
  useEffect(() => {
    turns.current = newTurns();
    retry();
  }, [question, reader, retry]);

  useEffect(() => onReloadScreen(reload), [reload]);

  useEffect(
    () =>
      onBackOnline(() => {
        const { failure, signals } = latest.current.state;
        if (signals.servedFromCache || isOfflineReadFailure(failure?.error)) void reload();
      }),
    [reload],
  );

  const change = useCallback(
    (update: (value: Value) => Value) => {
      // The write may have taken so long that the screen shows another patient by now.
      if (latest.current.question !== question) return;
      const now = turns.current;
      Object.assign(now, { shown: now.asked + 1, ignoresCopies: true, ignoresNews: true });
      setState((last) => {
        const { answer } = last;
        if (answer?.question !== question) return last;
        return { ...last, answer: { ...answer, value: update(answer.value) } };
      });
      void reload();
    },
    [question, reload],
  );

  const { answer, failure, signals } = state;
  const value = answer !== null && answer.question === question ? answer.value : undefined;
  const failedWith = failure !== null && failure.question === question ? failure.error : undefined;
  return {
    value,
    last: answer?.value,
    failure: failedWith,
    isLoading: question !== null && value === undefined && failedWith === undefined,
    signals,
    ...{ reload, retry, change },
  };
}

type Answer<Name extends keyof ClinicData> = Awaited<ReturnType<ClinicData[Name]>>;

/** Reads with a method of the clinic's data: `useClinicRead("getVisits", patientId)`. */
export function useClinicRead<Name extends keyof ClinicData>(
  name: Name,
  ...args: Parameters<ClinicData[Name]>
): Read<Answer<Name>> {
  const { db } = useStaff();
  const method = db[name] as (...args: Parameters<ClinicData[Name]>) => Promise<Answer<Name>>;
  return useRead(keyOfRead(name, ...args), () => method(...args));
}

/** Tells this read from every other, also where announcements and kept answers name it. */
export const keyOfRead = <Name extends keyof ClinicData>(
  name: Name,
  ...args: Parameters<ClinicData[Name]>
): string => READ_POLICY[name]?.(...args) ?? JSON.stringify([name, ...args]);

/** What a list may say of itself. `count`: the rows that are shown, after the screen's own filters. */
export function verdictOf(read: AnyRead, count = countOf(read.value)): ListReadVerdict {
  const { value, isLoading, signals } = read;
  // What was read before stands there, so a later failure is no reason to say that nothing is known.
  const failure = value === undefined ? read.failure : undefined;
  return listReadVerdict({ loaded: !isLoading, failure, count, signals });
}

const countOf = (value: unknown): number =>
  Array.isArray(value) ? value.length : Number(value !== undefined && value !== null);
