// Reads the fields of a request's body. A missing or wrong field is refused with 400 and its name.
import { badRequest } from "./refusal.ts";

/** Answers the value as it is stored, or throws `WrongValue`. */
export type Reader<Value> = (value: unknown) => Value;
export type Shape = Record<string, Reader<unknown>>;
export type Fields<S extends Shape> = { [Name in keyof S]: ReturnType<S[Name]> };

export class WrongValue extends Error {}

/** Tells people how long the text may be. They have it in their form still. */
class TooLong extends WrongValue {
  readonly words: { messageAr: string; messageEn: string };

  constructor(maxLength: number) {
    super();
    this.words = {
      messageAr: `هذا النص طويل. الحد الأقصى لعدد الأحرف: ${maxLength}.`,
      messageEn: `This text is too long: at most ${maxLength} characters.`,
    };
  }
}

/** Reads every field of the shape. A field that may be missing needs an `optional` reader. */
export function readFields<S extends Shape>(body: Record<string, unknown>, shape: S): Fields<S> {
  return read(body, shape, Object.keys(shape)) as Fields<S>;
}

/** Reads only those fields that the body names, to change a record. */
export function readGiven<S extends Shape>(body: Record<string, unknown>, shape: S): Partial<Fields<S>> {
  const names = Object.keys(shape).filter((name) => body[name] !== undefined);
  return read(body, shape, names) as Partial<Fields<S>>;
}

/** Reads every field of a change; none for a repeated one, which changes nothing. */
export function readChange<S extends Shape>(
  { body, isRepeated }: { body: Record<string, unknown>; isRepeated: boolean },
  shape: S,
): Partial<Fields<S>> {
  return isRepeated ? {} : readFields(body, shape);
}

function read(body: Record<string, unknown>, shape: Shape, names: string[]): Record<string, unknown> {
  return Object.fromEntries(
    names.map((name) => {
      try {
        return [name, shape[name]?.(body[name])];
      } catch (error) {
        if (error instanceof TooLong) throw badRequest(name, error.words);
        throw error instanceof WrongValue ? badRequest(name) : error;
      }
    }),
  );
}

const wrong = (): never => {
  throw new WrongValue();
};

/** Reads a missing field, or null, as `otherwise`. */
export const optional =
  <Value, Otherwise>(reader: Reader<Value>, otherwise: Otherwise): Reader<Value | Otherwise> =>
  (value) =>
    value === undefined || value === null ? otherwise : reader(value);

export const orNull = <Value>(reader: Reader<Value>) => optional(reader, null);

/** For names and whatever else is written in one line. A longer one would slow every list and bill that shows it. */
export const LONGEST_LINE = 1000;
/** For what is written in several lines. Leaves room for years of notes in one field. */
export const LONGEST_TEXT = 100_000;

export const text =
  (maxLength = LONGEST_TEXT): Reader<string> =>
  (value) => {
    if (typeof value !== "string") return wrong();
    if (value.length > maxLength) throw new TooLong(maxLength);
    return value;
  };

/** May be blank. Blanks around the text are cut off. */
export const trimmedText =
  (maxLength = LONGEST_LINE): Reader<string> =>
  (value) =>
    text(maxLength)(value).trim();

/** Marks of direction come along when a name is pasted. Nobody sees them. */
export const bareName = (name: string): string => name.replace(/^[\s\p{Cf}]+|[\s\p{Cf}]+$/gu, "");

/** Not blank. Blanks around the text are cut off. */
export const filledText =
  (maxLength?: number): Reader<string> =>
  (value) =>
    trimmedText(maxLength)(value) || wrong();

/** Not blank, and kept as typed. */
export const writtenText =
  (maxLength = LONGEST_TEXT): Reader<string> =>
  (value) =>
    filledText(maxLength)(value) && (value as string);

/** Kept as typed. A blank text clears the field. */
export const textOrNull =
  (maxLength = LONGEST_LINE): Reader<string | null> =>
  (value) => {
    const typed = optional(text(maxLength), "")(value);
    return typed.trim() ? typed : null;
  };

export const oneOf =
  <const Values extends readonly unknown[]>(...values: Values): Reader<Values[number]> =>
  (value) =>
    values.includes(value) ? (value as Values[number]) : wrong();

export const flag: Reader<boolean> = (value) => (typeof value === "boolean" ? value : wrong());

export const finiteNumber =
  (min = -Number.MAX_VALUE, max = Number.MAX_VALUE): Reader<number> =>
  (value) =>
    typeof value === "number" && value >= min && value <= max ? value : wrong();

export const wholeNumber =
  (min: number, max = Number.MAX_SAFE_INTEGER): Reader<number> =>
  (value) =>
    Number.isSafeInteger(value) ? finiteNumber(min, max)(value) : wrong();

/** More than any list has. */
const NO_LIMIT = 1_000_000_000;

/** The `limit` in the address of a list: how many of its records are asked for. Without one, that is all of them. */
export function limitIn(query: URLSearchParams, max?: number): number {
  const limit = query.has("limit") ? Number(query.get("limit")) : undefined;
  return readFields({ limit }, { limit: optional(wholeNumber(1, max), NO_LIMIT) }).limit;
}

/** Any ISO instant, stored in UTC with milliseconds so that times compare as text. */
export const instant: Reader<string> = (value) => {
  const hasZone = typeof value === "string" && /^\d{4}-\d\d-\d\dT.*(Z|[+-]\d\d:?\d\d)$/.test(value);
  // `Date.parse` would read the 30th of February as a day in March.
  const time = hasZone && day(value.slice(0, 10)) ? Date.parse(value) : Number.NaN;
  return Number.isNaN(time) ? wrong() : new Date(time).toISOString();
};

/** A calendar day such as "2025-03-09". */
export const day: Reader<string> = (value) => {
  const isDay = typeof value === "string" && /^\d{4}-\d\d-\d\d$/.test(value);
  const time = isDay ? Date.parse(`${value}T00:00:00Z`) : Number.NaN;
  return isDay && new Date(time || 0).toISOString().startsWith(`${value}T`) ? value : wrong();
};

const MOST_ITEMS = 1000;

export const listOf =
  <Value>(reader: Reader<Value>, minLength = 0, maxLength = MOST_ITEMS): Reader<Value[]> =>
  (value) =>
    Array.isArray(value) && value.length >= minLength && value.length <= maxLength
      ? value.map(reader)
      : wrong();

/** Any object, kept as it came. */
export const anyObject: Reader<Record<string, unknown>> = (value) =>
  typeof value === "object" && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : wrong();

/** An object whose values are all of one kind, under any names. */
export const mapOf =
  <Value>(reader: Reader<Value>): Reader<Record<string, Value>> =>
  (value) => {
    const items = Object.entries(anyObject(value));
    return items.length <= MOST_ITEMS
      ? Object.fromEntries(items.map(([name, each]) => [name, reader(each)]))
      : wrong();
  };

/** What the reader accepts, exactly as it came: also with fields that only the client knows. */
export const keptWhole =
  <Value>(reader: Reader<Value>): Reader<Value> =>
  (value) => {
    reader(value);
    return (JSON.stringify(value) ?? "").length <= LONGEST_TEXT ? (value as Value) : wrong();
  };
