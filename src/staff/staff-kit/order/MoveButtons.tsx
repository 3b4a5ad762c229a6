// The buttons that move a row up or down among its neighbours.

import type { Id } from "../../../data/records/session.ts";
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { useMovedRow } from "../../../kit/use-moved-row.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import form from "../admin-form/admin-form.module.css";
import styles from "./MoveButtons.module.css";

const LOOKS = {
  square: { className: form.iconButton },
  /** Nothing but the arrow, as other actions of a card have no background. */
  plain: { className: styles.plain },
  button: { "data-btn": "back" },
  /** They say in words what they do, where there is room for it. */
  words: { "data-btn": "back" },
};

type MoveButtonsProps<Item extends { id: Id }> = {
  item: Item;
  /** The rows that it is moved among, in their order. */
  among: readonly Item[];
  /** Something else is being written. */
  isResting?: boolean;
  /** If the row doesn't move at once, `follow` is to be called again right before it moves. */
  onMove: (by: 1 | -1, neighbour: Item, follow: () => void) => unknown;
  look?: keyof typeof LOOKS;
  names?: { up: string; down: string };
  upMarks?: Marks;
  downMarks?: Marks;
};

export function MoveButtons<Item extends { id: Id }>(props: MoveButtonsProps<Item>) {
  const { item, among, isResting = false, onMove, look = "square", upMarks, downMarks } = props;
  const { t } = useStaff();
  const names = props.names ?? { up: t.moveUp, down: t.moveDown };
  const place = among.findIndex(({ id }) => id === item.id);
  const followRow = useMovedRow(place);
  const button = (by: 1 | -1, sign: IconName, name: string, marks?: Marks) => {
    const neighbour = among[place + by];
    return (
      <button
        type="button"
        {...LOOKS[look]}
        aria-label={name}
        title={look === "words" ? undefined : name}
        // A `disabled` button would lose the focus when its row arrives at the end of the list.
        aria-disabled={!neighbour || isResting}
        onClick={({ currentTarget }) => {
          if (!neighbour || isResting) return;
          // Somebody may have gone on elsewhere before the row moves.
          const follow = () =>
            followRow(document.activeElement?.contains(currentTarget) ? currentTarget : null);
          follow();
          onMove(by, neighbour, follow);
        }}
        {...marks}
      >
        {look === "words" ? name : <Icon name={sign} />}
      </button>
    );
  };
  return (
    <>
      {button(-1, "upward", names.up, upMarks)}
      {button(1, "downward", names.down, downMarks)}
    </>
  );
}
