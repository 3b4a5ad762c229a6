// For tests of the order in which a line of Arabic and Latin text is shown.

/** Where the first of such words begins on the screen. */
export function leftOf(container: Element, words: string): number {
  const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const start = texts.currentNode.textContent?.indexOf(words) ?? -1;
    if (start < 0) continue;
    const range = new Range();
    range.setStart(texts.currentNode, start);
    range.setEnd(texts.currentNode, start + words.length);
    return range.getBoundingClientRect().left;
  }
  throw new Error(`${words} does not stand there`);
}
