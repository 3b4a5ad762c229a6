/*
 * Takes a report of how many units of a material were used, with a note and a patient if somebody
 * wants to add them. useUsageForm holds the values and does the sending and closing; the component
 * draws `form` and hands edits back through `change`, naming only what is different. The material
 * is either picked from the stock or, while `isNew` is set, described by name, unit and kind.
 * While `busy` is set the inputs and buttons are locked, so what is on the screen stays what is
 * being sent.
 */
import { useRef } from "react";
import type { InventoryItem, InventoryUsageEvent } from "../../../../data/records/stock.ts";
import { bucketOf, kindLabel } from "../../../../data/tables/stock-kinds.ts";
import { Field } from "../../../../kit/fields/Field.tsx";
import { Icon } from "../../../../kit/Icon.tsx";
import { openedIntoView } from "../../../../kit/into-view.ts";
import { useLostFocus } from "../../../../kit/use-lost-focus.ts";
import { PatientPicker } from "../../../staff-kit/patient-picker/PatientPicker.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "../form.module.css";
import { KindChoice } from "../KindChoice.tsx";
import { KIND, nameOf } from "../stock-texts.ts";
import { useUsageForm } from "./use-usage-form.ts";

const COPY = {
  en: {
    item: "Material *",
    choose: "Choose…",
    units: "Units *",
    send: "Send",
    patient: "Patient (optional)",
    search: "Search by name or phone",
    note: "Note",
    unlisted: "Material not on the list",
    listed: "Choose from stock instead",
    name: "Material name *",
    nameExample: "e.g. Retraction cord",
    unit: "Unit",
    unitExample: "box",
    hint: "It is added to the stock list at quantity 0 and the report is filed against it. Reception sets the real quantity later.",
  },
  ar: {
    item: "المادة *",
    choose: "اختر…",
    units: "العدد *",
    send: "إرسال",
    patient: "المريض (اختياري)",
    search: "ابحث بالاسم أو الرقم",
    note: "ملاحظة",
    unlisted: "مادة غير مدرجة",
    listed: "اختر من المخزون بدلاً من ذلك",
    name: "اسم المادة *",
    nameExample: "مثال: خيط تراجع لثة",
    unit: "الوحدة",
    unitExample: "علبة",
    hint: "ستُضاف إلى قائمة المخزون بكمية 0، ويُرسَل التقرير عليها. على الاستقبال ضبط الكمية لاحقًا.",
  },
};

/** Like the other labels of this form. */
const LABEL = {
  marginBlockEnd: 4,
  fontSize: 13,
  fontWeight: 600,
  letterSpacing: 0,
  textTransform: "none",
} as const;

/**
 * The three callbacks are gathered as `done` and go on to useUsageForm; the form calls none of
 * them itself. Its cancel button calls the `close` of the hook, not `onClose`.
 */
type UsageFormProps = {
  isOpen: boolean;
  items: InventoryItem[];
  onAdded: (item: InventoryItem) => void;
  onReported: (report: InventoryUsageEvent) => void;
  onClose: () => void;
};

/** Stays while it is closed, so that nobody begins the next report before this one is sent. */
export function UsageForm({ isOpen, items, ...done }: UsageFormProps) {
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const { form, change, busy, send, close } = useUsageForm({ items, ...done });
  // The units field is there for a listed material and for a new one, while the fields for name
  // and unit go away with the toggle. That makes it a place for the focus that exists as long as
  // the form is open.
  const units = useRef<HTMLInputElement>(null);
  const lostFocus = useLostFocus(units);
  // `item` is the material picked from the list or null, `material` the one described by hand, and
  // `form.isNew` tells which of them is being filled in. With A and B in the list and C just
  // added, the choices are A, B and C. Once the list has C itself, it isn't appended again, so no
  // option comes twice.
  const { item, material } = form;
  // A material that was just added may not have come with the list yet.
  const choices = item && !items.some(({ id }) => id === item.id) ? [...items, item] : items;
  // `material` is one value of the form, so a change has to carry all of it. With the name "Cord"
  // and the unit "box", a change to { unit: "pack" } hands over "Cord" with "pack"; without the
  // spread the name would be lost.
  const changeMaterial = (changes: Partial<typeof material>) =>
    change({ material: { ...material, ...changes } });

  // Must stay below the hooks, since React needs the same ones at each render. Null takes the form
  // off the page but leaves the component mounted, so the state of useUsageForm outlives the
  // closing.
  if (!isOpen) return null;
  // The browser's own checks are off, so that a submit gets as far as `send`. The lock has three
  // forms: a select knows no read-only state and is disabled, the text fields are read-only and so
  // keep the focus, and the choice of kind and the patient picker are made inert as a whole. An
  // option that matches no choice sets `item` back to null.
  return (
    <form
      ref={openedIntoView}
      className={styles.form}
      noValidate
      {...lostFocus}
      data-inv-use-form=""
      onSubmit={(event) => {
        // Otherwise the browser would send the form itself and load the page anew. Enter in a text
        // field comes here too. While the form is busy the submit button is disabled, and that
        // stops Enter as well.
        event.preventDefault();
        void send();
      }}
    >
      <label className={`${styles.labelled} ${styles.wide}`}>
        <span>{copy.item}</span>
        <select
          data-field=""
          data-inv-use-item=""
          disabled={form.isNew || busy}
          value={item?.id ?? ""}
          onChange={(event) => change({ item: choices.find(({ id }) => id === event.target.value) ?? null })}
        >
          <option value="">{copy.choose}</option>
          {choices.map((each) => (
            <option key={each.id} value={each.id}>
              {nameOf(each, isAr)}
              {each.unit && ` (${each.unit})`} — {each.quantity}
              {bucketOf(each) !== "disposable" && ` · ${kindLabel(each.kind, isAr)}`}
            </option>
          ))}
        </select>
      </label>
      <button
        type="button"
        className={styles.toggle}
        aria-pressed={form.isNew}
        aria-expanded={form.isNew}
        disabled={busy}
        onClick={() => change({ isNew: !form.isNew })}
        data-inv-use-adhoc-toggle=""
      >
        <Icon name={form.isNew ? "cross" : "plus"} /> {form.isNew ? copy.listed : copy.unlisted}
      </button>
      {form.isNew && (
        <div className={styles.more} data-inv-use-adhoc="">
          <div className={styles.wide}>
            <Field
              label={copy.name}
              placeholder={copy.nameExample}
              value={material.name}
              readOnly={busy}
              onChange={(name) => changeMaterial({ name })}
              autoFocus
              data-inv-use-adhoc-name=""
            />
          </div>
          <Field
            label={copy.unit}
            placeholder={copy.unitExample}
            value={material.unit}
            readOnly={busy}
            onChange={(unit) => changeMaterial({ unit })}
            data-inv-use-adhoc-unit=""
          />
          <div className={styles.kind} inert={busy}>
            <span>{KIND[lang]}</span>
            <KindChoice
              kind={material.kind}
              onChange={(kind) => changeMaterial({ kind })}
              mark="data-inv-use-adhoc-kind"
            />
          </div>
          <p>{copy.hint}</p>
        </div>
      )}
      <Field
        ref={units}
        label={copy.units}
        value={form.units}
        readOnly={busy}
        onChange={(units) => change({ units })}
        inputMode="numeric"
        // Typed beside the 1 that stands there, a 3 would be 13.
        onFocus={(event) => event.target.select()}
        data-inv-use-units=""
      />
      <Field
        label={copy.note}
        placeholder={t.optional}
        value={form.note}
        readOnly={busy}
        onChange={(note) => change({ note })}
        data-inv-use-note=""
      />
      <div className={styles.wide} inert={busy}>
        <PatientPicker
          value={form.patient?.id ?? ""}
          initialPatient={form.patient}
          onPick={(patient) => change({ patient })}
          onClear={() => change({ patient: null })}
          label={copy.patient}
          labelStyle={LABEL}
          placeholder={copy.search}
          inputAttr="data-inv-use-patient"
          clearAttr="data-inv-use-patient-clear"
          optionAttr="data-inv-use-patient-option"
          listboxId="inv-use-patient-list"
        />
      </div>
      <div className={styles.buttons}>
        <button type="submit" data-btn="solid" disabled={busy} aria-busy={busy} data-inv-use-submit="">
          {copy.send}
        </button>
        <button type="button" data-btn="back" disabled={busy} onClick={close} data-inv-use-cancel="">
          {t.cancel}
        </button>
      </div>
    </form>
  );
}
