import { useRef } from "react";
import { isSame } from "../../data/is-same.ts";

/** A list that is read again and again stays the same object as long as it says the same, so that nothing draws anew. */
export function useSame<Value>(value: Value): Value {
  const last = useRef(value);
  if (!isSame(last.current, value)) last.current = value;
  return last.current;
}
