// For what picks a colour by the place of the pointer: from a press on it until the button is released, also beyond its edges.
import type { PointerEvent } from "react";

/** `begin` comes before the first `pick`. */
export const whilePressed = (pick: (event: PointerEvent) => void, begin?: () => void) => ({
  onPointerDown(event: PointerEvent): void {
    if (event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    begin?.();
    pick(event);
  },
  onPointerMove(event: PointerEvent): void {
    // Whoever selects text across it picks nothing.
    if (event.buttons === 1 && event.currentTarget.hasPointerCapture(event.pointerId)) pick(event);
  },
});
