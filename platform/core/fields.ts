// Reads the fields of a body and refuses, with 400 and the field's name, what is missing or of another kind.
import { badRequest } from "./refusal.ts";

type Fields = Record<string, unknown>;

export function text(fields: Fields, name: string, maxLength = 10_000): string {
  const value = fields[name];
  if (typeof value !== "string" || value.length > maxLength) throw badRequest(name);
  return value;
}

export function wholeNumber(
  fields: Fields,
  name: string,
  min: number,
  max = Number.MAX_SAFE_INTEGER,
): number {
  const value = fields[name];
  if (!Number.isSafeInteger(value) || (value as number) < min || (value as number) > max) {
    throw badRequest(name);
  }
  return value as number;
}
