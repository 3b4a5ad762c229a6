// What somebody has begun to type stays when they look at another file, another tab or another screen, and shows again
// when they come back. It lies in the page's memory, which belongs to one person at one clinic.
//
//   <DraftKeeper name={`chart:${patientId}`} placeOf={() => scrollY}>    around the screen
//   const [text, setText] = useDraft("complaint", "")                   in place of useState
import {
  createContext,
  type Dispatch,
  type ReactNode,
  type SetStateAction,
  useCallback,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { isSame } from "../../data/is-same.ts";
import { forget, recall, remember, untilForgotten } from "../../data/page-memory.ts";
import { isLeaving } from "../../data/tables/leaving.ts";
import { createStore, type Store } from "../../kit/store.ts";
import { type FormReference, useFormReference } from "./form-reference.ts";
import { useKept } from "./use-kept.ts";

const DRAFT_MS = 12 * 60 * 60_000;

/** By name, only what differs from an untouched screen. */
type Parts = Record<string, unknown>;

type Draft = {
  /** The screen gets it back when it is opened again, so that late answers and "Undo" still reach what is typed here. */
  parts: Store<Parts>;
  /** Where the screen was scrolled to when it was left; null when it is opened anew. */
  place: number | null;
};

const Context = createContext<Draft | null>(null);

type DraftKeeperProps = {
  name: string;
  /** Where the screen is scrolled to. */
  placeOf: () => number;
  children: ReactNode;
};

export function DraftKeeper({ name, placeOf, children }: DraftKeeperProps) {
  const draft = useKept((): Draft => {
    const left = recall<Draft>(name, DRAFT_MS);
    const parts = left?.parts ?? createStore<Parts>({});
    return { parts, place: left && !isSame(parts.read(), {}) ? left.place : null };
  });
  const latest = useRef({ name, placeOf });
  latest.current = { name, placeOf };
  // The clean-up of a layout effect runs while the screen still stands.
  useLayoutEffect(() => {
    return () => {
      // The screen stays when only its name changes.
      const isLeft = latest.current.name === name;
      if (isLeft) remember(name, { parts: draft.parts, place: latest.current.placeOf() });
      else forget(name);
    };
  }, [name, draft]);
  return <Context value={draft}>{children}</Context>;
}

/**
 * Like `useState`. Outside a `DraftKeeper` it is nothing more. The third is for what runs on after the screen was drawn, or
 * left: it reads the draft as it is by then.
 */
export function useDraft<Value>(
  part: string,
  nothing: Value,
): [Value, Dispatch<SetStateAction<Value>>, () => Value] {
  const [alone] = useState(() => createStore<Parts>({}));
  const [untouched] = useState(() => nothing);
  const parts = useContext(Context)?.parts ?? alone;
  const read = useCallback(() => {
    const all = parts.read();
    return part in all ? (all[part] as Value) : untouched;
  }, [parts, part, untouched]);
  const set = useCallback(
    (next: SetStateAction<Value>) => {
      const value = next instanceof Function ? next(read()) : next;
      const { [part]: _before, ...others } = parts.read();
      parts.write(isSame(value, untouched) ? others : { ...others, [part]: value });
    },
    [parts, part, untouched, read],
  );
  return [useSyncExternalStore(parts.subscribe, read), set, read];
}

/**
 * The browser asks before a reload or a closed window loses what is typed, also when its screen has been left. `isUnsaved`
 * reads the draft as it is by then.
 */
export function useWarnOfLoss(isUnsaved: () => boolean): void {
  const latest = useRef(isUnsaved);
  latest.current = isUnsaved;
  useEffect(() => {
    const end = new AbortController();
    const warn = (event: Event) => isLeaving() || !latest.current() || event.preventDefault();
    addEventListener("beforeunload", warn, { signal: AbortSignal.any([end.signal, untilForgotten()]) });
    return () => void (latest.current() || end.abort());
  }, []);
}

/**
 * `useFormReference` for a form whose text is a draft. Sent without an answer, left and sent again, it still makes one
 * record.
 */
export function useDraftReference(part: string, isEmpty: boolean): FormReference {
  const [kept, keep] = useDraft<FormReference | null>(part, null);
  const reference = useFormReference(isEmpty, kept ?? undefined);
  useEffect(() => keep(isEmpty ? null : reference), [keep, isEmpty, reference]);
  return reference;
}

const NO_PARTS = createStore<Parts>({});

/**
 * What a list has to know of the drafts in its rows. `look` makes a plain value of them, so the list is drawn anew only when
 * that is another one.
 */
export function useDrafts<Value extends string | number | boolean>(
  look: (parts: Readonly<Parts>) => Value,
): Value {
  const { subscribe, read } = useContext(Context)?.parts ?? NO_PARTS;
  return useSyncExternalStore(subscribe, () => look(read()));
}

/** Where the screen was left with a draft on it, or null. */
export const useDraftPlace = (): number | null => useContext(Context)?.place ?? null;
