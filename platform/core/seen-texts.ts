// Keeps a change from replacing what its writer hasn't seen. It comes with `seen`: for each field the values that the
// writer knew, which are the stored one when they began to type, and all that they have sent since without an answer.
import { isSame } from "../../src/data/is-same.ts";
import { comparable } from "../../src/data/tables/latin-digits.ts";
import { anyObject, listOf, optional, readFields } from "./fields.ts";
import { Refusal } from "./refusal.ts";

const values = optional(
  listOf((value) => value, 1),
  null,
);

/** What the writer knew of a field; null if they don't say. */
function readSeen(body: Record<string, unknown>, field: string): unknown[] | null {
  const { seen } = readFields(body, { seen: optional(anyObject, {}) });
  return readFields(seen, { [field]: values })[field] ?? null;
}

/** Whether the writer knew this value of the field. Whoever doesn't say what they knew is trusted. */
export function hasSeen(body: Record<string, unknown>, field: string, there: unknown): boolean {
  const known = readSeen(body, field);
  return !known || known.some((value) => isSameValue(value, there));
}

/**
 * The changes as they may be stored. A colleague's text that the writer hasn't seen stays too in the fields `bothStay`.
 * For any other field the change is refused, with the record as `present` shows it.
 */
export function besideUnseen<Item extends object>(
  body: Record<string, unknown>,
  stored: Item,
  changes: Partial<Item>,
  bothStay: readonly (keyof Item & string)[] = [],
  present: () => object = () => stored,
): Partial<Item> {
  const minded: Record<string, unknown> = { ...changes };
  for (const [field, sent] of Object.entries(changes)) {
    const known = readSeen(body, field);
    const there = stored[field as keyof Item];
    if (!known || [sent, ...known].some((value) => isSameValue(value, there))) continue;
    if (!bothStay.includes(field as keyof Item & string)) {
      throw new Refusal(409, "changed_meanwhile", { present: present() });
    }
    minded[field] = withBoth(known.map(String), String(there ?? ""), String(sent ?? ""));
  }
  return minded as Partial<Item>;
}

/**
 * The sent text with a colleague's lines below it. A line that everybody had and the colleague has removed or corrected
 * doesn't come back.
 */
function withBoth(known: string[], there: string, sent: string): string {
  const [seen, theirs, mine] = [known.map(linesOf), linesOf(there), linesOf(sent)];
  const isRemoved = (line: string) =>
    line.trim() !== "" && !has(theirs, line) && seen.every((lines) => has(lines, line));
  const isNew = (line: string) => line.trim() !== "" && ![mine, ...seen].some((lines) => has(lines, line));
  return [...mine.filter((line) => !isRemoved(line)), ...theirs.filter(isNew)].join("\n").trim();
}

/** An older text with a later change of another version of it. */
export const withLaterChange = (
  text: string,
  { before, after }: { before: string | null; after: string | null },
): string => withBoth([before ?? ""], text, after ?? "");

const linesOf = (text: string): string[] => text.split("\n");
const has = (lines: string[], line: string): boolean => lines.some((other) => isSameValue(other, line));

/** Nothing is the same as an empty value. */
const isSameValue = (one: unknown, other: unknown): boolean => isSame(plain(one), plain(other));

function plain(value: unknown): unknown {
  if (typeof value === "object" && value !== null) return Object.keys(value).length === 0 ? "" : value;
  return comparable(String(value ?? ""));
}
