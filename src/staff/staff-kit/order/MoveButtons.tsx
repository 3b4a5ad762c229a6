// The buttons that move a record up or down among its neighbours.

import type { Id } from "../../../data/records/session.ts";
import { Icon, type IconName } from "../../../kit/Icon.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { useMovedRow } from "../../../kit/use-moved-row.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import form from "../admin-form/admin-form.module.css";
import type { Move } from "./places.ts";

type MoveButtonsProps<Item extends { id: Id }> = {
  item: Item;
  /** The records that it is moved among, in their order. */
  among: Item[];
  /** Something else is being written. */
  isResting: boolean;
  onMove: (item: Item, neighbour: Item, by: Move["by"]) => unknown;
  /** They say in words what they do, where there is room for it. */
  hasWords?: boolean;
  /** The look of the arrows, where they aren't to be squares. */
  className?: string;
  upMarks?: Marks;
  downMarks?: Marks;
};

export function MoveButtons<Item extends { id: Id }>(props: MoveButtonsProps<Item>) {
  const { item, among, isResting, onMove, hasWords, className = form.iconButton, upMarks, downMarks } = props;
  const { t } = useStaff();
  const place = among.findIndex(({ id }) => id === item.id);
  const followRow = useMovedRow(place);
  const button = (by: Move["by"], sign: IconName, name: string, marks?: Marks) => {
    const neighbour = among[place + by];
    const look = hasWords ? { "data-btn": "back" } : { className, title: name };
    return (
      <button
        type="button"
        {...look}
        aria-label={name}
        // A `disabled` button would lose the focus when its record arrives at the end of the list.
        aria-disabled={!neighbour || isResting}
        onClick={({ currentTarget }) => {
          if (!neighbour || isResting) return;
          followRow(currentTarget);
          onMove(item, neighbour, by);
        }}
        {...marks}
      >
        {hasWords ? name : <Icon name={sign} />}
      </button>
    );
  };
  return (
    <>
      {button(-1, "upward", t.moveUp, upMarks)}
      {button(1, "downward", t.moveDown, downMarks)}
    </>
  );
}
