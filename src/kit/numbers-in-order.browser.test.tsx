import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { numbersInOrder } from "./numbers-in-order.tsx";

const TEXT = "أدخل رقماً صحيحاً، مثل 0770 123 4567.";

test("the groups of a phone number keep their order in Arabic text", async () => {
  const { container } = await render(<p dir="rtl">{numbersInOrder(TEXT)}</p>);
  expect(container.textContent).toBe(TEXT);
  expect(leftOf(container, "0770")).toBeLessThan(leftOf(container, "4567"));
});

function leftOf(container: Element, digits: string): number {
  const texts = document.createTreeWalker(container, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const start = texts.currentNode.textContent?.indexOf(digits) ?? -1;
    if (start < 0) continue;
    const range = new Range();
    range.setStart(texts.currentNode, start);
    range.setEnd(texts.currentNode, start + digits.length);
    return range.getBoundingClientRect().left;
  }
  throw new Error(`${digits} does not stand there`);
}
