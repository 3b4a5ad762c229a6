/*
 * Lets staff fill in one regimen, new or existing, and warns while they type if the medicine is a
 * penicillin and the patient is allergic to it. The form holds no values of its own: each input
 * shows what is in fields and reports a change through onChange with just the changed key, and the
 * caller has to merge that and pass fields in again. Saving, cancelling and the busy state go
 * straight through to the frame. The patient's allergy comes from the chart's baseline record, not
 * from the caller.
 */
import type { ComponentProps } from "react";
import type { Regimen } from "../../../../data/records/chart.ts";
import { isPenicillinAllergy } from "../../../../data/tables/allergies.ts";
import {
  REGIMEN_FORMS,
  REGIMEN_FREQUENCIES,
  REGIMEN_ROUTES,
  REGIMEN_TIMINGS,
  type Words,
} from "../../../../data/tables/regimens.ts";
import { AutoGrowTextarea } from "../../../../kit/AutoGrowTextarea.tsx";
import { PenicillinWarning } from "../../../staff-kit/PenicillinWarning.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { Form, type FormOf } from "./Form.tsx";
import { ShareToggle } from "./ShareToggle.tsx";

const COPY = {
  en: {
    drugNameAr: "Arabic name (optional)",
    form: "Form",
    frequency: "Frequency",
    timing: "When to take it",
    route: "Route",
  },
  ar: {
    drugNameAr: "الاسم بالعربية (اختياري)",
    form: "شكل الدواء",
    frequency: "عدد المرات",
    timing: "وقت الاستعمال",
    route: "طريقة الإعطاء",
  },
};

/**
 * A regimen without its id, its patient and its dates, so that a new one can be described before
 * it has any of them. The two Arabic texts left out have no input in this form.
 */
export type RegimenFields = Omit<
  Regimen,
  "id" | "patientId" | "indicationAr" | "instructionsAr" | "updatedAt" | "archivedAt" | "since"
>;

/**
 * What an empty form starts with. The codes for form, frequency, timing and route have to be keys
 * of the word tables, or the select would have no option to match. Sharing with the patient is off
 * until somebody turns it on.
 */
export const NEW_REGIMEN: RegimenFields = {
  drugName: "",
  drugNameAr: "",
  form: "tablet",
  strength: "",
  doseQty: "",
  frequency: "TID",
  frequencyText: "",
  prn: false,
  timing: "after_meals",
  route: "PO",
  duration: "",
  indication: "",
  instructions: "",
  notes: "",
  status: "active",
  shareToPatient: false,
};

/**
 * Two helpers build the props for most inputs, and the JSX spreads them first, so a prop written
 * after the spread wins. That is how the strength gets its own placeholder in place of its label.
 */
export function RegimenForm({ fields, onChange, ...form }: FormOf<RegimenFields>) {
  const { t, lang } = useStaff();
  const copy = COPY[lang];
  const { baseline } = useChart().records;

  /** The field's name stands in it until something is typed. */
  const text = (name: keyof RegimenFields, label: string, example = "") => ({
    "data-field": "",
    "aria-label": label,
    placeholder: [label, example].filter(Boolean).join(" · "),
    value: String(fields[name]),
    // Sends one key only: typing 500 into the strength gives { strength: "500" }. The value is a
    // string, so the helper doesn't suit the two booleans, prn and shareToPatient, which have
    // handlers of their own.
    onChange: (event: { target: { value: string } }) => onChange({ [name]: event.target.value }),
  });
  // Like the helper for text, but without a placeholder, which a select doesn't have.
  const choice = (name: keyof RegimenFields, label: string) => ({
    "aria-label": label,
    value: String(fields[name]),
    // Reports the code of the chosen option, not the words that are shown for it.
    onChange: (event: { target: { value: string } }) => onChange({ [name]: event.target.value }),
  });

  // The drug's example appears only once the history has been read and names no penicillin
  // allergy; until then the field shows just its label. With the frequency "OTHER" a free text
  // takes the place of the timing. Switching between them clears neither value, so the one out of
  // sight is still in fields when the form is saved.
  return (
    <Form {...form} saveLabel={t.rxSave} saveRole="rx-save">
      <input
        {...text("drugName", t.rxFieldDrug)}
        // The example is amoxicillin.
        {...(baseline.last && !isPenicillinAllergy(baseline.last.drugAllergy ?? "")
          ? { dir: "ltr", placeholder: t.rxDrugPh }
          : { dir: "auto" })}
        data-role="rx-drug-in"
        data-wide=""
        // biome-ignore lint/a11y/noAutofocus: the person has just asked for this form
        autoFocus
      />
      <PenicillinWarning history={baseline} medicine={`${fields.drugName} ${fields.drugNameAr}`} isTyped />
      <input {...text("drugNameAr", copy.drugNameAr)} data-wide-on-phone="" dir="rtl" />
      <Choice {...choice("form", copy.form)} words={REGIMEN_FORMS} />
      <input {...text("strength", t.rxFieldStrength)} placeholder={t.rxStrengthPh} dir="ltr" />
      <input {...text("doseQty", t.rxDose, t.rxDosePh)} dir="auto" />
      <Choice {...choice("frequency", copy.frequency)} words={REGIMEN_FREQUENCIES} withCode />
      {fields.frequency === "OTHER" ? (
        <input {...text("frequencyText", t.rxFreqText)} dir="auto" />
      ) : (
        <Choice {...choice("timing", copy.timing)} words={REGIMEN_TIMINGS} />
      )}
      <Choice {...choice("route", copy.route)} words={REGIMEN_ROUTES} />
      <input {...text("duration", t.rxDuration, t.rxDurationPh)} data-wide-on-phone="" dir="auto" />
      <input {...text("indication", t.rxIndication)} data-wide="" dir="auto" />
      <AutoGrowTextarea {...text("instructions", t.rxInstructions)} data-wide="" dir="auto" minRows={2} />
      <AutoGrowTextarea {...text("notes", t.rxNotes)} data-wide="" data-private="" dir="auto" />
      <label data-check="" data-wide="">
        <input
          type="checkbox"
          checked={fields.prn}
          onChange={(event) => onChange({ prn: event.target.checked })}
        />
        {t.rxPrn}
      </label>
      <div data-wide="">
        <ShareToggle
          shared={fields.shareToPatient}
          onToggle={() => onChange({ shareToPatient: !fields.shareToPatient })}
        />
      </div>
    </Form>
  );
}

/**
 * Takes what a select takes, plus the words by code in both languages.
 */
type ChoiceProps = ComponentProps<"select"> & {
  words: Record<string, Words>;
  /** Shows the code too, which staff know better than its words. */
  withCode?: boolean;
};

/**
 * One option for each entry, in the table's order. The two props of its own are taken out first,
 * so that only real attributes reach the select. With withCode an option reads as the code, a dash
 * and the words.
 */
function Choice({ words, withCode, ...select }: ChoiceProps) {
  const { lang } = useStaff();
  return (
    <select data-field="" {...select}>
      {Object.entries(words).map(([code, label]) => (
        <option key={code} value={code}>
          {withCode ? `${code} — ${label[lang]}` : label[lang]}
        </option>
      ))}
    </select>
  );
}
