// Move a row up or down in its list.
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import { useMovedRow } from "../../../kit/use-moved-row.ts";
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
  const followRow = useMovedRow(index);

  const button = (by: 1 | -1, sign: IconName, name: string, mark: string) => (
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
        followRow(event.currentTarget);
        onMove(by);
      }}
      {...{ [mark]: "" }}
    >
      <Icon name={sign} />
    </button>
  );
  return (
    <div tabIndex={-1} className={styles.buttons}>
      {button(-1, "up", t.pfMoveUp, marks.up)}
      {button(1, "down", t.pfMoveDown, marks.down)}
    </div>
  );
}
