// Moving the items of a list. Each move shows at once, and they are stored one after another. Before that the list is read
// again, so that a move which was stored only by half is put right by the next one.
import { useRef, useState } from "react";
import { noteWork } from "../../../data/requests/api-fetch.ts";
import { withItem } from "../../../data/with-item.ts";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";
import { inOrder, type Move, type Placed, placed } from "./places.ts";

type MovesProps<Item extends Placed> = {
  /** Archived items have no place among the others. */
  isMovable: (item: Item) => boolean;
  /** The whole list, as the clinic has it now; null when it didn't say. */
  read: () => Promise<Item[] | null>;
  /** Stores the new places of these items. */
  store: (items: Item[]) => Promise<unknown>;
  /** Shows the whole list, once it is stored. */
  show: (items: Item[]) => void;
  /** Runs this as a write of the list, and tells people when it fails. Answers whether it was saved. */
  write: (work: () => Promise<unknown>) => Promise<boolean>;
};

export function useMoves<Item extends Placed>(props: MovesProps<Item>) {
  const { isMovable, read, store, show, write } = props;
  const [moves, setMoves] = useState<readonly Move[]>([]);
  const latest = useRef(moves);
  const note = (next: readonly Move[]) => {
    latest.current = next;
    setMoves(next);
  };

  /** Answers the whole list. When an answer is lost it looks what was stored, and sends the rest. */
  async function storeOrder(taken: readonly Move[]): Promise<Item[]> {
    for (let triesLeft = 2; ; triesLeft--) {
      const items = await read();
      if (!items) throw new Error("The list couldn't be read");
      const changed = placed(inOrder(items.filter(isMovable), taken));
      try {
        if (changed.length > 0) await store(changed);
        return changed.reduce<Item[]>(withItem, items);
      } catch (error) {
        if (triesLeft === 0) throw error;
      }
    }
  }

  async function move(item: Item, neighbour: Item, by: Move["by"]): Promise<void> {
    note([...latest.current, { id: item.id, neighbour: neighbour.id, by }]);
    // The write that runs takes this move too.
    if (latest.current.length > 1) return;
    const storing = write(async () => {
      while (latest.current.length > 0) {
        const taken = latest.current;
        show(await storeOrder(taken));
        note(latest.current.slice(taken.length));
      }
    });
    const isStored = await noteWork(whileSignedIn(storing));
    if (!isStored) note([]);
  }

  return {
    /** The items that can be moved, as they stand with the moves that aren't stored yet. */
    ordered: (items: readonly Item[]): Item[] => inOrder(items.filter(isMovable), moves),
    isMoving: moves.length > 0,
    move,
  };
}
