// The form for a new item or for one of the list. Only one is open at a time.
import { useState } from "react";
import { isSame } from "../../../data/is-same.ts";
import type { BillableItem } from "../../../data/records/billing.ts";
import { useDinarPrice } from "../../staff-kit/ledger/use-dinar-price.ts";
import { useWarnWhileOpen } from "../../workspace/drafts.tsx";
import { useFormReference } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import { draftOf, EMPTY_DRAFT, fieldsOf, type PriceDraft } from "./price-draft.ts";
import { type PriceList, saveChanges } from "./use-price-list.ts";

export type PriceForm = ReturnType<typeof usePriceForm>;

/** `item`: as it was when the form was opened; null for a new one. */
type OpenForm = { item: BillableItem | null; draft: PriceDraft };

const untouched = (item: BillableItem | null) => (item ? draftOf(item) : EMPTY_DRAFT);

/** `onAdded`: a new item is the last one of the list. */
export function usePriceForm({ write, show }: PriceList, onAdded: () => void) {
  const { db, t: words, showToast, showFailure } = useStaff();
  const t = useSettingsTexts();
  const [form, setForm] = useState<OpenForm | null>(null);
  const isAdding = form !== null && !form.item;
  const reference = useFormReference(!isAdding || isSame(form.draft, EMPTY_DRAFT));

  const isChanged = form !== null && !isSame(form.draft, untouched(form.item));
  useWarnWhileOpen(isChanged);

  function leaveFor(next: OpenForm | null): void {
    if (isChanged) showToast(words.editDiscarded);
    setForm(next);
  }

  async function save(): Promise<void> {
    if (!form) return;
    const { item, draft } = form;
    const fields = fieldsOf(draft);
    if (!fields.name && !fields.nameAr) return showFailure(t.billCatalogNameRequired);
    const isSaved = await write(async () => {
      const saved = item
        ? await saveChanges(db, item, fields)
        : await reference.save(fields, db.saveBillableItem, (id, changes) =>
            db.saveBillableItem({ ...fields, ...changes, id }),
          );
      if (saved) show(saved);
    }, t.billCatalogSaveFailed);
    if (!isSaved) return;
    if (!item) onAdded();
    setForm(null);
    showToast(t.billCatalogSaved);
  }

  const draft = form?.draft ?? EMPTY_DRAFT;
  const change = (changes: Partial<PriceDraft>) =>
    setForm((now) => now && { ...now, draft: { ...now.draft, ...changes } });
  const price = useDinarPrice({
    id: form?.item?.id,
    typed: draft.price,
    stored: form?.item?.unitPriceIqd,
    change: (price) => change({ price }),
    save,
  });

  return {
    draft,
    isAdding,
    /** The item that is being changed. */
    editedId: form?.item?.id,
    change,
    /** Null opens the form for a new item. */
    open: (item: BillableItem | null) => leaveFor({ item, draft: untouched(item) }),
    close: () => leaveFor(null),
    /** Closes it for somebody who says that they don't want their changes. */
    cancel: () => setForm(null),
    save: price.save,
    question: price.question,
  };
}
