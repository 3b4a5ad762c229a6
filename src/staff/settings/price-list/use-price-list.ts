// The clinic's price list and what its owner does with it, one write at a time. Before a change is sent the list is read
// again, because an item is always sent as a whole: what was changed elsewhere meanwhile stays.
import { useRef, useState } from "react";
import type { BillableItemFields } from "../../../data/api/clinic/prices.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { changesOf } from "../../../data/is-same.ts";
import type { BillableItem } from "../../../data/records/billing.ts";
import { codeOf } from "../../../data/requests/request-errors.ts";
import { withItem } from "../../../data/with-item.ts";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { saveOrFind } from "../parts/save-or-find.ts";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { draftOf, fieldsOf } from "./price-draft.ts";
import { inOrder, type Move, placed } from "./price-order.ts";

export type PriceList = ReturnType<typeof usePriceList>;

export function usePriceList() {
  const { db, lang, showToast } = useStaff();
  const t = useSettingsTexts();
  const read = useClinicRead("listBillableItems");
  const { busy, save } = useGuardedWrite();
  /** They show at once, and are stored one after another. */
  const [moves, setMoves] = useState<readonly Move[]>([]);
  const latestMoves = useRef(moves);
  const noteMoves = (next: readonly Move[]) => {
    latestMoves.current = next;
    setMoves(next);
  };

  /** `refused`: what to say when the clinic gives no reason. Answers whether it was saved. */
  async function write(work: () => Promise<unknown>, refused: string): Promise<boolean> {
    const isSaved = await save(work, (error) =>
      codeOf(error) === "denied" ? t.billCatalogOwnerOnly : whyNotSaved(error, lang, refused),
    );
    // Perhaps it was stored and only the answer was lost, or the item is gone.
    if (!isSaved) void read.reload();
    return isSaved;
  }

  const show = (item: BillableItem) => read.change((items) => withItem(items, item));

  async function move(item: BillableItem, neighbour: BillableItem, by: Move["by"]): Promise<void> {
    noteMoves([...latestMoves.current, { id: item.id, neighbour: neighbour.id, by }]);
    // The write that runs takes this move too.
    if (latestMoves.current.length > 1) return;
    const isStored = await write(async () => {
      while (latestMoves.current.length > 0) {
        const taken = latestMoves.current;
        const items = await storeOrder(db, taken);
        read.change(() => items);
        noteMoves(latestMoves.current.slice(taken.length));
      }
    }, t.billCatalogSaveFailed);
    if (!isStored) noteMoves([]);
  }

  async function archive(item: BillableItem): Promise<void> {
    const isArchived = await write(
      () =>
        saveOrFind<unknown>(
          () => db.archiveBillableItem(item.id),
          async () => {
            const items = await db.listBillableItems();
            return items.find(({ id, archivedAt }) => id === item.id && archivedAt) ?? null;
          },
        ),
      t.billCatalogArchiveFailed,
    );
    if (!isArchived) return;
    show({ ...item, archivedAt: new Date().toISOString() });
    showToast(t.billCatalogArchived);
  }

  const items = read.value ?? [];
  return {
    read,
    active: inOrder(items, moves),
    archived: items.filter(({ archivedAt }) => archivedAt),
    /** Something is being saved. */
    busy,
    /** Something other than the order is being saved. */
    isSaving: busy && moves.length === 0,
    write,
    show,
    move,
    archive,
  };
}

/** `opened`: the item as it was when somebody began to change it. */
export async function saveChanges(db: ClinicData, opened: BillableItem, fields: BillableItemFields) {
  const { id } = opened;
  const now = (await db.listBillableItems()).find((item) => item.id === id) ?? opened;
  return db.saveBillableItem({ id, ...fieldsOf(draftOf(now)), ...changesOf(opened, fields) });
}

/** Answers the whole list. When an answer is lost it looks what was stored, and sends the rest. */
async function storeOrder(db: ClinicData, moves: readonly Move[]): Promise<BillableItem[]> {
  for (let triesLeft = 2; ; triesLeft--) {
    const items = await db.listBillableItems();
    const changed = placed(inOrder(items, moves));
    try {
      for (const { archivedAt: _, ...item } of changed) await db.saveBillableItem(item);
      return changed.reduce(withItem, items);
    } catch (error) {
      if (triesLeft === 0) throw error;
    }
  }
}
