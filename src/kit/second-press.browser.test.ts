/*
 * Checks both guards against hurried pressing: the wait until the tapping has stopped, and the
 * test for a further tap of a finger. Presses are made by hand with chosen times and places. The
 * module remembers the last tap between events, so every case has to leave that memory empty.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { isSecondPress, secondPressOver } from "./second-press.ts";
import { touches } from "./touches.ts";

test("what people have to read before they press again waits until they have stopped tapping", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const isOver = vi.fn();
  void secondPressOver().then(isOver);
  for (const _tap of [1, 2, 3]) {
    await vi.advanceTimersByTimeAsync(400);
    document.body.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  }
  // The taps come 400 ms apart, and each starts the 500 ms anew. After the last one, 499 ms are
  // still too few.
  await vi.advanceTimersByTimeAsync(499);
  expect(isOver).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(isOver).toHaveBeenCalled();
});

// A tap is compared with the one just before it, so 1050 ms after the first still counts. A gap of
// exactly 400 ms doesn't, nor does a step of 44 px, as the limit is 20.
test.each<[when: string, times: number[], how: { step?: number; isScrolling?: boolean }, further: boolean[]]>(
  [
    ["at once", [0, 350, 700, 1050], {}, [false, true, true, true]],
    ["after a pause", [0, 400, 800, 1200], {}, [false, false, false, false]],
    ["on another button each time", [0, 100, 200, 300], { step: 44 }, [false, false, false, false]],
    ["after scrolling", [0, 100], { isScrolling: true }, [false, false]],
  ],
)(
  "of a finger's taps that each count as the first, those %s; with a further one nobody aims at anything new",
  (_when, times, { step = 0, isScrolling = false }, expected) => {
    const further = times.map((time, at) => {
      const tap = new PointerEvent("pointerdown", {
        pointerType: "touch",
        clientX: at * step,
        bubbles: true,
      });
      // An event's own time can't be set when it is made, so a property of the object covers it.
      Object.defineProperty(tap, "timeStamp", { value: 1e6 + time });
      const before = touches();
      document.body.dispatchEvent(tap);
      const isNew = touches() !== before;
      if (isScrolling) document.body.dispatchEvent(new PointerEvent("pointercancel", { bubbles: true }));
      expect(isNew).toBe(!isSecondPress({ detail: 1 }));
      return !isNew;
    });
    // A press that is no touch clears the last tap. Otherwise the next case, whose times start at
    // 0 again, would seem to follow at once.
    document.body.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    expect(further).toEqual(expected);
  },
);
