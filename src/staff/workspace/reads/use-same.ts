import { useRef } from "react";
import { isSame } from "../../../data/is-same.ts";

/** Returns the last object while the value is equal to it, so that a list that is read again unchanged renders nothing. */
export const useSame = <Value>(value: Value): Value =>
  useLast(value, (last, next) => (isSame(last, next) ? last : next));

/** The same for a list: a row that has not changed stays the same object, so that only the others are drawn again. */
export const useSameRows = <Row extends { id: string }>(rows: Row[]): Row[] => useLast(rows, withSame);

/** Compares each value only once, however often the component is drawn. */
function useLast<Value>(given: Value, keep: (last: Value, next: Value) => Value): Value {
  const last = useRef({ given, kept: given });
  if (last.current.given !== given) last.current = { given, kept: keep(last.current.kept, given) };
  return last.current.kept;
}

/** `next`, with the objects of `last` wherever they are equal. */
export function withSame<Row extends { id: string }>(last: Row[], next: Row[]): Row[] {
  const known = new Map(last.map((row) => [row.id, row]));
  const rows = next.map((row) => {
    const before = known.get(row.id);
    return before && isSame(before, row) ? before : row;
  });
  return rows.length === last.length && rows.every((row, place) => row === last[place]) ? last : rows;
}
