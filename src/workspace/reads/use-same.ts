import { useRef } from "react";
import { isSame } from "../../data/is-same.ts";

/** Returns the last object while the value is equal to it, so that a list that is read again unchanged renders nothing. */
export function useSame<Value>(value: Value): Value {
  const last = useRef(value);
  if (!isSame(last.current, value)) last.current = value;
  return last.current;
}
