import { useRef } from "react";
import { isSame } from "../../data/is-same.ts";

/** Returns the last object as long as the value says the same, so that reading a list again renders nothing. */
export function useSame<Value>(value: Value): Value {
  const last = useRef(value);
  if (!isSame(last.current, value)) last.current = value;
  return last.current;
}
