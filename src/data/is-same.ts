/** Whether two values from JSON are equal. It must be fast: a clinic's whole list is compared while somebody types. */
export function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (typeof one !== "object" || typeof other !== "object" || !one || !other) return false;
  const [names, otherNames] = [Object.keys(one), Object.keys(other)];
  return (
    Array.isArray(one) === Array.isArray(other) &&
    names.length === otherNames.length &&
    names.every((name) => name in other && isSame(one[name as never], other[name as never]))
  );
}

/** The fields that `before` lacks, or has with another value. */
export const changesOf = <Fields extends object>(before: object, fields: Fields): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(fields).filter(([name, value]) => !isSame(value, before[name as never])),
  ) as Partial<Fields>;

/** The fields that any of the earlier states lacks, or has with another value. */
export const changesSince = <Fields extends object>(
  earlier: readonly object[],
  fields: Fields,
): Partial<Fields> => Object.assign({}, ...earlier.map((before) => changesOf(before, fields)));
