/*
 * Shows the form for a new material and saves it once it proves not to be in stock already. What
 * is typed lives in a draft outside the component, next to a reference that accompanies the
 * attempts to save it. Submitting reads the name and the quantity first, then looks for the same
 * material in the stock list, and only then writes. The parent decides whether the form is open,
 * gets the saved item through onAdded and is asked to close through onClose. A failed attempt
 * leaves the form open with its texts.
 */
import { isSame } from "../../../data/is-same.ts";
import type { InventoryItem, InventoryKind } from "../../../data/records/stock.ts";
import { Field } from "../../../kit/fields/Field.tsx";
import { openedIntoView } from "../../../kit/into-view.ts";
import { isWritten, useDraft, useDraftReference } from "../../workspace/drafts.tsx";
import { whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { whyNoNumber } from "../typed-quantity.ts";
import styles from "./form.module.css";
import { KindChoice } from "./KindChoice.tsx";
import { findListed, othersInStock } from "./listed-material.ts";
import { KIND, NO_NAME, NO_QUANTITY, nameWithUnit, readTyped, type TypedField } from "./stock-texts.ts";

const COPY = {
  en: {
    name: "Name *",
    nameExample: "e.g. Latex gloves",
    unit: "Unit",
    unitExample: "box",
    quantity: "Qty",
    nameAr: "Name (Arabic)",
    nameArExample: "e.g. قفازات لاتكس",
    notes: "Notes",
    added: "Added",
    notAdded: "Couldn’t add — try again",
    listed: (name: string) => `The list already has “${name}”. Change its quantity there.`,
  },
  ar: {
    name: "الاسم *",
    nameExample: "مثال: قفازات لاتكس",
    unit: "الوحدة",
    unitExample: "علبة",
    quantity: "الكمية",
    nameAr: "الاسم (عربي)",
    nameArExample: "مثال: قفازات لاتكس",
    notes: "ملاحظات",
    added: "تمت الإضافة",
    notAdded: "تعذّرت الإضافة — أعد المحاولة",
    listed: (name: string) => `المادة «${name}» موجودة في القائمة. عدّل كميتها هناك.`,
  },
};

/**
 * The blank form, both as the start of the draft and as the measure of whether anything was
 * entered. The cast gives kind the type of all inventory kinds, so that change() accepts another
 * one.
 */
const NOTHING = {
  ...{ name: "", unit: "", quantity: "", nameAr: "", notes: "" },
  kind: "disposable" as InventoryKind,
};

type AddMaterialProps = {
  isOpen: boolean;
  items: InventoryItem[];
  onAdded: (item: InventoryItem) => void;
  onClose: () => void;
};

/** Stays while it is closed, so that nobody begins the next material before this one is saved. */
export function AddMaterial({ isOpen, items, onAdded, onClose }: AddMaterialProps) {
  const { db, lang, isAr, t, showToast, showFailure } = useStaff();
  const copy = COPY[lang];
  // The draft counts as written by its texts alone: kind is taken out first, so just switching the
  // kind doesn't make it one. The reference below is given a comparison of the whole form, kind
  // included.
  const [form, setForm] = useDraft("new material", NOTHING, ({ kind: _, ...texts }) =>
    isWritten(Object.values(texts).join("")),
  );
  const reference = useDraftReference("reference of the new material", isSame(form, NOTHING));
  const { busy, save } = useGuardedWrite();

  // Merges into the latest form rather than the one of this render, so two changes in quick
  // succession don't undo each other.
  const change = (changes: Partial<typeof NOTHING>) => setForm((now) => ({ ...now, ...changes }));
  // The shared props of a text field. Fields are read-only during a save, because add() works with
  // the form as it was on submit and later checks that the draft is still that same object.
  const fieldOf = (name: TypedField) => ({
    value: form[name],
    readOnly: busy,
    onChange: (text: string) => change({ [name]: text }),
  });

  async function add(): Promise<void> {
    const name = readTyped("name", form.name);
    // The check is for null and not for any falsy value. This matters for the quantity below,
    // where 0 is a number like any other.
    if (name === null) return showFailure(NO_NAME[lang]);
    const quantity = readTyped("quantity", form.quantity);
    if (quantity === null) return showFailure(whyNoNumber(form.quantity, lang, NO_QUANTITY[lang]));
    // Optional texts are sent only when something is left after trimming. With unit " box ", no
    // Arabic name and notes of spaces, the fields gain just unit "box".
    const others = (["unit", "nameAr", "notes"] as const)
      .map((field) => [field, form[field].trim()])
      .filter(([, text]) => text);
    const fields = { name, quantity, kind: form.kind, ...Object.fromEntries(others) };
    // Declared outside the save so that the error callback can see it and tell a duplicate from a
    // failed write.
    let listed: InventoryItem | undefined;
    const isAdded = await save(
      async () => {
        // The search is part of the guarded write, so the form is already busy during it, and a
        // failure to get the stock is reported like a failed save.
        listed = findListed(await othersInStock(db, items, reference), form);
        // Throwing is the way to leave the save without writing. This message is never shown,
        // since the callback finds listed set and names the existing material instead.
        if (listed) throw new Error("the material is listed");
        const item = await reference.save(fields, db.addInventoryItem, db.updateInventoryItem);
        if (item) onAdded(item);
      },
      (error) => (listed ? copy.listed(nameWithUnit(listed, isAr)) : whyNotSaved(error, lang, copy.notAdded)),
    );
    // The reason has been reported by then. Leaving here keeps the draft, so it can be corrected
    // or sent again.
    if (!isAdded) return;
    // Somebody who left the screen meanwhile may have come back and begun another one.
    setForm((now) => (now === form ? NOTHING : now));
    onClose();
    showToast(copy.added);
  }

  // Has to come after the hooks, which React needs in the same order on every render. As the
  // component stays mounted, a save under way goes on while nothing is shown.
  if (!isOpen) return null;
  return (
    <form
      ref={openedIntoView}
      className={styles.form}
      noValidate
      data-inv-add-form=""
      onSubmit={(event) => {
        event.preventDefault();
        void add();
      }}
    >
      <div className={styles.wide}>
        <Field
          {...fieldOf("name")}
          label={copy.name}
          placeholder={copy.nameExample}
          autoFocus
          data-inv-add-name=""
        />
      </div>
      <Field
        {...fieldOf("quantity")}
        label={copy.quantity}
        placeholder="0"
        inputMode="decimal"
        data-inv-add-qty=""
      />
      <Field {...fieldOf("unit")} label={copy.unit} placeholder={copy.unitExample} data-inv-add-unit="" />
      <Field
        {...fieldOf("nameAr")}
        label={copy.nameAr}
        placeholder={copy.nameArExample}
        data-inv-add-name-ar=""
      />
      <Field {...fieldOf("notes")} label={copy.notes} placeholder={t.optional} data-inv-add-notes="" />
      <div className={styles.kind}>
        <span>{KIND[lang]}</span>
        <KindChoice kind={form.kind} onChange={(kind) => busy || change({ kind })} mark="data-inv-add-kind" />
      </div>
      <div className={styles.buttons}>
        <button type="submit" data-btn="solid" disabled={busy} aria-busy={busy} data-inv-add-submit="">
          {t.save}
        </button>
        <button
          type="button"
          data-btn="back"
          disabled={busy}
          data-inv-add-cancel=""
          onClick={() => {
            // Cancelling throws the draft away, unlike merely closing the form. The button is
            // disabled during a save, so the draft can't be emptied this way while its answer is
            // awaited.
            setForm(NOTHING);
            onClose();
          }}
        >
          {t.cancel}
        </button>
      </div>
    </form>
  );
}
