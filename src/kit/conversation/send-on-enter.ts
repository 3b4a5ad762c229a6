// For the key presses of a field of several lines: Enter sends what is in it, Shift and Enter begin a new line.
import type { KeyboardEvent } from "react";

export const sendOnEnter = (send: () => void) => (event: KeyboardEvent) => {
  if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  // A key that is held down would send a refused text again and again.
  if (!event.repeat) send();
};
