/**
 * Somebody's changes of a record's texts. Below them stays what a colleague has written meanwhile into the texts `names`.
 * `seen` is all that the record said before, as far as the person knows.
 */
export function keepBoth<Name extends string, Texts extends Record<Name, string>>(
  changes: Partial<Texts>,
  seen: readonly Texts[],
  stored: Texts,
  names: readonly Name[],
): Partial<Texts> {
  const both = { ...changes };
  for (const name of names) {
    const [mine, theirs] = [changes[name], stored[name]];
    if (mine === undefined || seen.some((text) => text[name] === theirs) || mine.includes(theirs)) continue;
    both[name] = (theirs.includes(mine) ? theirs : `${mine}\n${theirs}`) as Texts[Name];
  }
  return both;
}
