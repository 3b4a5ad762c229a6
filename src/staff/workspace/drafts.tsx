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
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { isSame } from "../../data/is-same.ts";
import { type Loss, watchLosses } from "../../data/page-losses.ts";
import { forget, recall, remember, untilForgotten } from "../../data/page-memory.ts";
import { createStore, type Store } from "../../kit/store.ts";
import { setLossQuestion } from "../../shell/boot/reload-page.ts";
import { askAboutLosses } from "../../shell/leaving/loss-question.ts";
import { type FormReference, useFormReference } from "./form-reference.ts";
import { type Named, placeInWords } from "./place-in-words.ts";
import { useKept } from "./use-kept.ts";

const DRAFT_MS = 12 * 60 * 60_000;

setLossQuestion(askAboutLosses);

/** By name, only what differs from an untouched screen. */
type Parts = Record<string, unknown>;

type Draft = {
  /** The screen gets it back when it is opened again, so that late answers and "Undo" still reach what is typed here. */
  parts: Store<Parts>;
  /** Where the screen was scrolled to when it was left; null when it is opened anew. */
  place: number | null;
  /** Null while the screen is open. */
  leftAt: number | null;
  /** Whose file or conversation it is. */
  patient?: Named;
};

const isExpired = ({ leftAt }: Draft): boolean => leftAt !== null && Date.now() - leftAt > DRAFT_MS;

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
    if (!left) return { parts: createStore<Parts>({}), place: null, leftAt: null };
    if (isSame(left.parts.read(), {})) left.place = null;
    return left;
  });
  const latest = useRef({ name, placeOf });
  latest.current = { name, placeOf };
  // The clean-up of a layout effect runs while the screen still stands.
  useLayoutEffect(() => {
    draft.leftAt = null;
    // The same may open in a second place meanwhile.
    remember(name, draft);
    return () => {
      // The screen stays when only its name changes.
      if (latest.current.name !== name) return forget(name);
      draft.place = latest.current.placeOf();
      draft.leftAt = Date.now();
      remember(name, draft);
    };
  }, [name, draft]);
  return <Context value={draft}>{children}</Context>;
}

/**
 * Like `useState`. Outside a `DraftKeeper` it is nothing more. The third is for what runs on after the screen was drawn, or
 * left: it reads the draft as it is by then. `isUnsaved` says of a value whether people would have to write it again: then
 * they are asked before it is lost.
 */
export function useDraft<Value>(
  part: string,
  nothing: Value,
  isUnsaved?: (value: NoInfer<Value>) => boolean,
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
  useWarnOfLoss(
    () => isUnsaved?.(read()) ?? false,
    () => isUnsaved !== undefined && part in parts.read(),
  );
  return [useSyncExternalStore(parts.subscribe, read), set, read];
}

/** `isUnsaved` of a text. */
export const isWritten = (text: string): boolean => text.trim() !== "";

/** For screens about one patient: people who are asked about a draft there read whose it is. */
export function useDraftsOf(patient: Named | undefined): void {
  const draft = useContext(Context);
  useEffect(() => {
    if (draft && patient) draft.patient = patient;
  }, [draft, patient]);
}

/**
 * People are asked before a reload, a closed window or a sign-out loses a draft, also when its screen has been left, for as
 * long as it is kept. Both functions read the draft as it is by then: what is left while it is being saved may come to
 * nothing.
 */
function useWarnOfLoss(isUnsaved: () => boolean, isBegun: () => boolean): void {
  const draft = useContext(Context);
  const find = useFindText(isUnsaved);
  const isLeftBegun = useEffectEvent(isBegun);
  useEffect(() => {
    const forgotten = untilForgotten();
    const findKept = () => (forgotten.aborted || (draft && isExpired(draft)) ? null : find());
    const end = watchLosses(findKept);
    return () => void ((draft && isLeftBegun()) || end());
  }, [draft, find]);
}

/**
 * The same for what is no draft, and gone when its form or screen is closed. `where` is the title of what doesn't belong to
 * the screen, such as a drawer.
 */
export function useWarnWhileOpen(isUnsaved: boolean, where?: string): void {
  const find = useFindText(() => isUnsaved, where);
  useEffect(() => watchLosses(find), [find]);
}

function useFindText(isUnsaved: () => boolean, where?: string): () => Loss | null {
  const findPlace = useFindPlace();
  const latest = useRef({ isUnsaved, where });
  latest.current = { isUnsaved, where };
  return useCallback(() => {
    const { isUnsaved, where } = latest.current;
    return isUnsaved() ? { what: "text", where: findPlace(where) } : null;
  }, [findPlace]);
}

/** The function says where this stands, also after the screen was left: see `placeInWords`. */
export function useFindPlace(): (title?: string) => string | undefined {
  const draft = useContext(Context);
  return useMemo(() => {
    const { pathname } = location;
    return (title) => placeInWords(pathname, draft?.patient, title);
  }, [draft]);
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
