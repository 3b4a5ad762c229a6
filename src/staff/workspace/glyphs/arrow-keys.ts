// The palette has over a hundred buttons. The arrow keys move between them as they lie on the screen, so that nobody
// has to press Tab a hundred times.
import type { KeyboardEvent } from "react";

const STEPS: Record<string, [right: number, down: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** For the element that holds the buttons. */
export function moveByArrows(event: KeyboardEvent<HTMLElement>): void {
  const step = STEPS[event.key];
  if (!step || event.defaultPrevented || !(event.target instanceof HTMLButtonElement)) return;
  event.preventDefault(); // keeps the palette from scrolling
  const [right, down] = step;
  const from = event.target.getBoundingClientRect();
  let nearest: HTMLElement | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const button of event.currentTarget.querySelectorAll("button")) {
    const to = button.getBoundingClientRect();
    const x = (to.left + to.right - from.left - from.right) / 2;
    const y = (to.top + to.bottom - from.top - from.bottom) / 2;
    const ahead = x * right + y * down;
    const aside = Math.abs(x * down) + Math.abs(y * right);
    // left and right stay in the row; up and down go to the next row, to the button most in line
    const isReached = right ? aside < from.height / 2 : ahead > from.height / 2;
    const distance = 4 * ahead + aside;
    if (ahead <= 0 || !isReached || distance >= least) continue;
    nearest = button;
    least = distance;
  }
  nearest?.focus();
}
