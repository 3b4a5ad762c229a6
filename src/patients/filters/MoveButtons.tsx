// Move a row up or down in its list. The focus goes with the row, so that it can be moved on and on by the keyboard.
import { useLayoutEffect, useRef } from "react";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./filters.module.css";

type MoveButtonsProps = {
  /** Of the row, in a list of so many. */
  index: number;
  count: number;
  busy?: boolean;
  /** The data attributes of the two. */
  marks: { up: `data-${string}`; down: `data-${string}` };
  onMove: (by: 1 | -1) => void;
};

export function MoveButtons({ index, count, busy, marks, onMove }: MoveButtonsProps) {
  const { t } = useStaff();
  const box = useRef<HTMLDivElement>(null);
  const pressed = useRef<HTMLButtonElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: for every new place
  useLayoutEffect(() => {
    const button = pressed.current;
    pressed.current = null;
    if (button?.disabled) box.current?.querySelector<HTMLButtonElement>("button:enabled")?.focus();
    else button?.focus();
  }, [index]);

  const button = (by: 1 | -1, sign: string, name: string, mark: string) => (
    <button
      type="button"
      data-btn="back"
      aria-label={name}
      title={name}
      disabled={by < 0 ? index === 0 : index === count - 1}
      // one that is `disabled` would lose the focus
      aria-disabled={busy || undefined}
      onClick={(event) => {
        if (busy) return;
        pressed.current = event.currentTarget;
        onMove(by);
      }}
      {...{ [mark]: "" }}
    >
      {sign}
    </button>
  );
  return (
    <div ref={box} className={styles.buttons}>
      {button(-1, "▲", t.pfMoveUp, marks.up)}
      {button(1, "▼", t.pfMoveDown, marks.down)}
    </div>
  );
}

/** The list with the row at this place moved by one; the list itself where there is no such place. */
export function moved<Row>(rows: Row[], index: number, by: 1 | -1): Row[] {
  const [row, neighbour] = [rows[index], rows[index + by]];
  if (row === undefined || neighbour === undefined) return rows;
  return rows.with(index, neighbour).with(index + by, row);
}
