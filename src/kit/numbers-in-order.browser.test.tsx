/*
 * Needs a real browser: the text content is the same in either order, and only the layout tells on
 * which side a group stands.
 */
import { expect, test } from "vitest";
import { render } from "vitest-browser-react";
import { leftOf } from "./left-of-fixture.ts";
import { numbersInOrder } from "./numbers-in-order.tsx";

const TEXT = "أدخل رقماً صحيحاً، مثل 0770 123 4567.";

test("the groups of a phone number keep their order in Arabic text", async () => {
  const { container } = await render(<p dir="rtl">{numbersInOrder(TEXT)}</p>);
  expect(container.textContent).toBe(TEXT);
  expect(leftOf(container, "0770")).toBeLessThan(leftOf(container, "4567"));
});
