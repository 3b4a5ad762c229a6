// What a screen was showing when somebody left it, such as its filters: the browser's Back shows it again. A screen that is
// opened anew begins afresh.
import { useEffect, useRef, useState } from "react";
import { recall, remember, scopeTo } from "../../data/page-memory.ts";
import { useStaff } from "../workspace/staff-context.tsx";

const LIFETIME_MS = 30 * 60_000;

/** Like `useState`. `name` tells the states of all screens apart. */
export function useLeftState<Value>(name: string, atStart: Value) {
  const { clinic, clinician } = useStaff().session;
  // Web views that don't tell the place in their history keep nothing.
  const [place] = useState(() => window.navigation?.currentEntry?.key);
  const key = `${name}:${place}`;
  const [value, setValue] = useState<Value>(() => {
    scopeTo(clinic.id, clinician.id);
    return recall<Value>(key, LIFETIME_MS) ?? atStart;
  });
  const latest = useRef(value);
  latest.current = value;
  useEffect(() => () => void (place && remember(key, latest.current)), [place, key]);
  return [value, setValue] as const;
}
