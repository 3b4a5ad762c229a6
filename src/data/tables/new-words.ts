/** What somebody has added to a text that has arrived already. A text that was changed is new as a whole. */
export function newWords(text: string, arrived: string): string {
  const rest = text.slice(arrived.length);
  const isLonger = text.startsWith(arrived) && !/^[\p{L}\p{M}\p{N}]/u.test(rest);
  return isLonger ? rest.replace(/^[\s.,،;؛:]+/, "") : text;
}
