// What somebody has begun to type stays when they look at another file, another tab or another screen, and shows again
// when they come back. It lies in the page's memory, which belongs to one person at one clinic.
//
//   <DraftKeeper name={`chart:${patientId}`}>            around the screen
//   const [text, setText] = useDraft("complaint", "")     in place of useState
import {
  createContext,
  type Dispatch,
  type ReactNode,
  type SetStateAction,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { isSame } from "../data/is-same.ts";
import { forget, recall, remember, scopeTo } from "../data/page-memory.ts";
import { useStaff } from "./staff-context.tsx";

const DRAFT_MS = 12 * 60 * 60_000;

type Draft = {
  /** By name, only what differs from an untouched screen. */
  parts: Map<string, unknown>;
  /** Where the screen was scrolled to when it was left; null when it is opened anew. */
  place: number | null;
};

const NO_DRAFT: Draft = { parts: new Map(), place: null };

const Context = createContext<Draft | null>(null);

type DraftKeeperProps = {
  name: string;
  /** Where the screen is scrolled to. */
  placeOf: () => number;
  children: ReactNode;
};

export function DraftKeeper({ name, placeOf, children }: DraftKeeperProps) {
  const { clinic, clinician } = useStaff().session;
  const [draft] = useState((): Draft => {
    scopeTo(clinic.id, clinician.id);
    const { parts, place } = recall<Draft>(name, DRAFT_MS) ?? NO_DRAFT;
    return { parts: new Map(parts), place };
  });
  // The clean-up of a layout effect runs while the screen still stands.
  useLayoutEffect(() => {
    return () => {
      if (draft.parts.size > 0) remember(name, { parts: new Map(draft.parts), place: placeOf() });
      else forget(name);
    };
  }, [name, draft, placeOf]);
  return <Context value={draft}>{children}</Context>;
}

/** Like `useState`. Outside a `DraftKeeper` it is nothing more. */
export function useDraft<Value>(part: string, nothing: Value): [Value, Dispatch<SetStateAction<Value>>] {
  const parts = useContext(Context)?.parts;
  const untouched = useRef(nothing);
  const [value, setValue] = useState(() => (parts?.has(part) ? (parts.get(part) as Value) : nothing));
  useEffect(() => {
    if (isSame(value, untouched.current)) parts?.delete(part);
    else parts?.set(part, value);
  }, [parts, part, value]);
  return [value, setValue];
}

/** Where the screen was left with a draft on it, or null. */
export const useDraftPlace = (): number | null => useContext(Context)?.place ?? null;
