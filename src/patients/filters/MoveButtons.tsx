// Move a row up or down in its list. The focus moves with the row, so that the next key press moves it further.
import { useLayoutEffect, useRef } from "react";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./filters.module.css";

type MoveButtonsProps = {
  /** The row's place in its list, and how many rows there are. */
  index: number;
  count: number;
  busy?: boolean;
  /** Data attributes of the two buttons. */
  marks: { up: `data-${string}`; down: `data-${string}` };
  onMove: (by: 1 | -1) => void;
};

export function MoveButtons({ index, count, busy, marks, onMove }: MoveButtonsProps) {
  const { t } = useStaff();
  const box = useRef<HTMLDivElement>(null);
  const pressed = useRef<HTMLButtonElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the row has moved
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
      // A `disabled` button would lose the focus.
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

/** The list with the row at `index` moved by one. At the end of the list nothing changes. */
export function moved<Row>(rows: Row[], index: number, by: 1 | -1): Row[] {
  const [row, neighbour] = [rows[index], rows[index + by]];
  if (row === undefined || neighbour === undefined) return rows;
  return rows.with(index, neighbour).with(index + by, row);
}
