import { expect, onTestFinished, test, vi } from "vitest";
import { secondPressOver } from "./second-press.ts";

test("what people have to read before they press again waits until they have stopped tapping", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const isOver = vi.fn();
  void secondPressOver().then(isOver);
  for (const _tap of [1, 2, 3]) {
    await vi.advanceTimersByTimeAsync(400);
    document.body.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  }
  await vi.advanceTimersByTimeAsync(499);
  expect(isOver).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(isOver).toHaveBeenCalled();
});
