// What the device has changed in a copy is laid over a newer state of it, so that a fresh answer does not hide the
// writes that the server has yet to take.
import { isSame } from "../../is-same.ts";

type Fields = Record<string, unknown>;

/** `before` and `own`: the copy as it came and as it is now. `fresh`: what the server says meanwhile. */
export function layOver(before: unknown, own: unknown, fresh: unknown): unknown {
  if (isSame(before, own)) return fresh;
  if (Array.isArray(own) && Array.isArray(fresh)) return layListOver(before, own, fresh);
  if (!isFields(own) || !isFields(fresh)) return own;
  const known = isFields(before) ? before : {};
  const changed = { ...fresh };
  for (const name of Object.keys({ ...known, ...own })) {
    if (isSame(known[name], own[name])) continue;
    if (name in own) changed[name] = layOver(known[name], own[name], fresh[name]);
    else delete changed[name];
  }
  return changed;
}

/** By record: those that were added here come before or behind the others, as they do in the copy. */
function layListOver(before: unknown, own: unknown[], fresh: unknown[]): unknown[] {
  const old = byName(Array.isArray(before) ? before : []);
  const mine = byName(own);
  const theirs = byName(fresh);
  if (!old || !mine || !theirs) return own;
  const rest = fresh.flatMap((record) => {
    const name = nameOf(record);
    if (!old.has(name)) return [record];
    return mine.has(name) ? [layOver(old.get(name), mine.get(name), record)] : [];
  });
  const firstOld = own.findIndex((record) => old.has(nameOf(record)));
  const isNew = (record: unknown) => !old.has(nameOf(record)) && !theirs.has(nameOf(record));
  const split = firstOld === -1 ? own.length : firstOld;
  return [...own.slice(0, split).filter(isNew), ...rest, ...own.slice(split).filter(isNew)];
}

/** A chart's teeth have no ids of their own. */
const nameOf = (record: unknown) => (isFields(record) ? (record.id ?? record.tooth) : undefined);

/** Null for a list of anything but records. */
function byName(list: unknown[]): Map<unknown, unknown> | null {
  const records = new Map(list.map((record) => [nameOf(record), record]));
  return records.has(undefined) ? null : records;
}

const isFields = (value: unknown): value is Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value);
