// Goes along with a change, so that it never replaces a text that its writer hasn't seen. The clinic then keeps both
// texts, or refuses the change and answers what it has.
import { codeOf } from "./requests/request-errors.ts";
import { comparable } from "./tables/latin-digits.ts";

export type Seen<Fields> = { seen?: { [Name in keyof Fields]?: unknown[] } };

/** `known`: the record as its writer found it, and all that they have sent since without an answer. */
export const withSeen = <Fields extends object>(
  changes: Fields,
  known: readonly object[],
): Fields & Seen<Fields> => ({
  ...changes,
  seen: Object.fromEntries(
    Object.keys(changes).map((name) => [name, known.map((record): unknown => record[name as never] ?? "")]),
  ) as Seen<Fields>["seen"],
});

/** The record as the clinic has it, when a change was refused because a colleague was faster; else null. */
export function changedMeanwhile<Item>(error: unknown): Item | null {
  if (codeOf(error) !== "changed_meanwhile") return null;
  return (error as Error & { cause: { present: Item } }).cause.present;
}

export const isSameText = (one: string, other: string): boolean => comparable(one) === comparable(other);
