// Reads an archived record as it can be stored here. Names of tables and columns come from the store alone.
import { phoneKey } from "../../../src/data/tables/phones.ts";
import type { SqlValue, Store } from "../../core/store.ts";
import type { ArchivedRecord } from "./archive.ts";
import { corrupt } from "./read-archive.ts";
import { exportedTables } from "./records.ts";

type Columns = Record<string, SqlValue>;

export type Storable = {
  table: string;
  row: Columns;
  /** What tells the record from all others of its table, and the same as a condition. */
  key: Columns;
  isThisOne: string;
};

/** Rights that nobody at a clinic can give: an owner could write them into an archive. */
const NEVER_FROM_ARCHIVES: Record<string, string[]> = {
  seats: ["isOwner", "isStudioContentAdmin"],
  siteBrands: ["host", "korvaleUrl"],
};

type Column = { name: string; type: string; notnull: number; pk: number };

/**
 * Answers a function that reads a record; null for one whose table is gone. An older version of the platform may have had
 * tables and columns that are gone, and not yet those of today.
 */
export function storableReader(store: Store): (record: ArchivedRecord) => Storable | null {
  const tables = new Map(
    exportedTables.map(({ name, without = [] }) => {
      const left = [...without, ...(NEVER_FROM_ARCHIVES[name] ?? [])];
      const columns = store
        .all<Column>('select name, type, "notnull", pk from pragma_table_info(?)', name)
        .filter((column) => !left.includes(column.name));
      const keys = columns.filter(({ name, pk }) => pk || name === "clinicId");
      return [name, { columns, keys, isThisOne: keys.map(({ name }) => `${name} = :${name}`).join(" and ") }];
    }),
  );
  return ({ table, row }) => {
    const known = tables.get(table);
    if (!known) return null;
    const { columns, keys, isThisOne } = known;
    // With a part of its key, a record would be taken for many others, and not only this clinic's.
    if (keys.some(({ name }) => typeof row[name] !== "string")) throw corrupt();
    const read = (some: Column[]): Columns =>
      Object.fromEntries(some.map((column) => [column.name, storedValue(store, column, row[column.name])]));
    const given = columns.filter(({ name }) => row[name] !== undefined);
    const stored = read(given);
    // The archive may come from a version that compared phone numbers in another way.
    if (stored.phoneKey !== undefined) stored.phoneKey = phoneKey(stored.mobilePhone);
    return { table, row: stored, key: read(keys), isThisOne };
  };
}

const FITS: Record<string, (value: unknown) => boolean> = {
  text: (value) => typeof value === "string",
  // Reading a larger one fails, and with it the whole list, in which other clinics may have something too.
  integer: (value) => Number.isFinite(value) && Math.abs(Number(value)) <= Number.MAX_SAFE_INTEGER,
  real: Number.isFinite,
  boolean: (value) => typeof value === "boolean",
};

/** In a column of JSON, SQLite keeps such a number as an integer, which can't be read again. It rounds larger ones. */
const isKeptTooLarge = (value: number): boolean =>
  Math.abs(value) > Number.MAX_SAFE_INTEGER && Math.abs(value) <= 2 ** 63;

/** SQLite itself would keep a text in a column of numbers, and whoever counts with it later would fail. */
function storedValue(store: Store, { type, notnull }: Column, value: unknown): SqlValue {
  const kind = type.toLowerCase();
  if (kind === "json") {
    const json = value === null && !notnull ? null : JSON.stringify(value);
    // SQLite can't read what is nested very deeply, and whatever looks at all clinics' records would fail.
    if (json && !store.get("select 1 where json_valid(?)", json)) throw corrupt();
    if (typeof value === "number" && isKeptTooLarge(value)) throw corrupt();
    return json;
  }
  if (value !== null && !FITS[kind]?.(value)) throw corrupt();
  return value as SqlValue;
}
