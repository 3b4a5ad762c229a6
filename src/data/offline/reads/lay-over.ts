// Puts the changes that waiting writes have made in a copy into a fresh answer, because the server does not know these
// writes yet.
import { isSame } from "../../is-same.ts";

type Fields = Record<string, unknown>;

/** `before`: the copy as it came from the server. `own`: the same with the changes. `fresh`: the new answer. */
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

/** Record by record. Those that were added here come before or after the others, as in the copy. */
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

/** A record's id. Teeth have a number instead, and the entries of their history a time. */
const nameOf = (record: unknown) => (isFields(record) ? (record.id ?? record.tooth ?? record.at) : undefined);

/** Null for a list of anything but records. */
function byName(list: unknown[]): Map<unknown, unknown> | null {
  const records = new Map(list.map((record) => [nameOf(record), record]));
  return records.has(undefined) ? null : records;
}

const isFields = (value: unknown): value is Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value);
