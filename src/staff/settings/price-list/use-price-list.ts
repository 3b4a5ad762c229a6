// The clinic's price list and what its owner does with it, one write at a time. Before a change is sent the list is read
// again, because an item is always sent as a whole: what was changed elsewhere meanwhile stays.
import type { BillableItemFields } from "../../../data/api/clinic/prices.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { changesOf } from "../../../data/is-same.ts";
import type { BillableItem } from "../../../data/records/billing.ts";
import { codeOf } from "../../../data/requests/request-errors.ts";
import { withItem } from "../../../data/with-item.ts";
import { useMoves } from "../../staff-kit/order/use-moves.ts";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { draftOf, fieldsOf } from "./price-draft.ts";

export type PriceList = ReturnType<typeof usePriceList>;

export function usePriceList() {
  const { db, lang, showToast } = useStaff();
  const t = useSettingsTexts();
  const read = useClinicRead("listBillableItems");
  const { busy, save } = useGuardedWrite();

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

  const { ordered, isMoving, move } = useMoves<BillableItem>({
    isMovable: ({ archivedAt }) => !archivedAt,
    read: () => db.listBillableItems(),
    store: async (items) => {
      for (const { archivedAt: _, ...item } of items) await db.saveBillableItem(item);
    },
    show: (items) => read.change(() => items),
    write: (work) => write(work, t.billCatalogSaveFailed),
  });

  async function archive(item: BillableItem): Promise<void> {
    const isArchived = await write(() => db.archiveBillableItem(item.id), t.billCatalogArchiveFailed);
    if (!isArchived) return;
    show({ ...item, archivedAt: new Date().toISOString() });
    showToast(t.billCatalogArchived);
  }

  const items = read.value ?? [];
  return {
    read,
    active: ordered(items),
    archived: items.filter(({ archivedAt }) => archivedAt),
    /** Something is being saved. */
    busy,
    /** Something other than the order is being saved. */
    isSaving: busy && !isMoving,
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
