// Settings of a clinic, one row each, by name: its booking mode, its tooth numbering, its hours.
import type { Platform } from "./platform.ts";

export const clinicValuesTable = `
  create table if not exists clinicValues (
    clinicId text not null, name text not null, value json not null, primary key (clinicId, name)
  ) without rowid;
`;

export function readClinicValue<Value>(
  { store }: Pick<Platform, "store">,
  clinicId: string,
  name: string,
  otherwise: Value,
): Value {
  const row = store.get<{ value: Value }>(
    "select value from clinicValues where clinicId = ? and name = ?",
    clinicId,
    name,
  );
  return row ? row.value : otherwise;
}

export function writeClinicValue({ store }: Platform, clinicId: string, name: string, value: unknown): void {
  store.run("insert or replace into clinicValues values (?, ?, ?)", clinicId, name, JSON.stringify(value));
}
