// For the buttons that move a row up or down in its list. The row keeps the focus, and it stays under the finger as far as
// the list can scroll, so that the next press moves the same row further.
import { useLayoutEffect, useRef } from "react";

/** `place`: the row's place in its list. The returned function takes the pressed button before the row moves, or null. */
export function useMovedRow(place: number): (button: HTMLButtonElement | null) => void {
  const pressed = useRef<{ button: HTMLButtonElement; top: number }>(null);
  const lastPlace = useRef(place);

  useLayoutEffect(() => {
    const move = lastPlace.current === place ? null : pressed.current;
    lastPlace.current = place;
    // A press that moved nothing is forgotten: later another row may move past this one.
    pressed.current = null;
    if (!move) return;
    const { button, top } = move;
    button.focus({ preventScroll: true });
    // Not beyond the dialog: the page behind it rests.
    for (let box = button.parentElement; box && !box.matches("[data-layer]"); box = box.parentElement) {
      box.scrollTop += topOf(button) - top;
    }
  });

  return (button) => {
    pressed.current = button && { button, top: topOf(button) };
  };
}

const topOf = (element: HTMLElement): number => element.getBoundingClientRect().top;

/** The list with the row at `index` moved by one. At the end of the list nothing changes. */
export function moved<Row>(rows: Row[], index: number, by: 1 | -1): Row[] {
  const [row, neighbour] = [rows[index], rows[index + by]];
  if (row === undefined || neighbour === undefined) return rows;
  return rows.with(index, neighbour).with(index + by, row);
}
