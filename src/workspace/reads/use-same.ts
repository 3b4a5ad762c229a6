import { useRef } from "react";
import { isSame } from "../../data/is-same.ts";

/** Returns the last object while the value is equal to it, so that a list that is read again unchanged renders nothing. */
export function useSame<Value>(value: Value): Value {
  const last = useRef(value);
  if (!isSame(last.current, value)) last.current = value;
  return last.current;
}

/** The same for a list: a row that has not changed stays the same object, so that only the others are drawn again. */
export function useSameRows<Row extends { id: string }>(rows: Row[]): Row[] {
  const last = useRef(rows);
  if (last.current !== rows) last.current = withSame(last.current, rows);
  return last.current;
}

function withSame<Row extends { id: string }>(last: Row[], next: Row[]): Row[] {
  const known = new Map(last.map((row) => [row.id, row]));
  const rows = next.map((row) => {
    const before = known.get(row.id);
    return before && isSame(before, row) ? before : row;
  });
  return rows.length === last.length && rows.every((row, place) => row === last[place]) ? last : rows;
}
