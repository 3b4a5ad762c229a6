/*
 * Draws the fields of one advice, whether new or being corrected, and keeps no state of its own.
 * Each control shows its value from `fields` and reports just the field that changed through
 * `onChange`, so the owner has to merge it into the draft. Saving, cancelling and the busy state
 * pass through to Form.
 */
import { ADVICE_KINDS, type Advice, type AdviceKind } from "../../../../data/records/chart.ts";
import { ADVICE_LABELS } from "../../../../data/tables/advice-kinds.ts";
import { AutoGrowTextarea } from "../../../../kit/AutoGrowTextarea.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { Form, type FormOf } from "./Form.tsx";
import { ShareToggle } from "./ShareToggle.tsx";

const COPY = { en: { kind: "Kind" }, ar: { kind: "النوع" } };

/**
 * What a draft holds of an advice. Its id, patient, order and archiving stay out, so typing can't
 * touch them.
 */
export type AdviceFields = Pick<Advice, "kind" | "title" | "titleAr" | "body" | "bodyAr" | "shareToPatient">;

/**
 * A new advice is shared with the patient unless somebody turns that off. Both bodies start empty,
 * and AdviceSection refuses to save until one has text.
 */
export const NEW_ADVICE: AdviceFields = {
  kind: "routine",
  title: "",
  titleAr: "",
  body: "",
  bodyAr: "",
  shareToPatient: true,
};

/**
 * `title` has no box here, so it stays as the owner gave it. The kind can be cast because the
 * options come from ADVICE_KINDS.
 */
export function AdviceForm({ fields, onChange, ...form }: FormOf<AdviceFields>) {
  const { t, lang } = useStaff();
  return (
    <Form {...form} saveLabel={t.advSave} saveRole="adv-save">
      <select
        data-field=""
        data-role="adv-kind"
        aria-label={COPY[lang].kind}
        value={fields.kind}
        onChange={(event) => onChange({ kind: event.target.value as AdviceKind })}
      >
        {ADVICE_KINDS.map((kind) => (
          <option key={kind} value={kind}>
            {t[ADVICE_LABELS[kind]]}
          </option>
        ))}
      </select>
      <input
        data-field=""
        data-role="adv-titlear"
        dir="rtl"
        // biome-ignore lint/a11y/noAutofocus: the person has just asked for this form
        autoFocus
        aria-label={t.advTitleAr}
        placeholder={t.advTitleAr}
        value={fields.titleAr}
        onChange={(event) => onChange({ titleAr: event.target.value })}
      />
      <AutoGrowTextarea
        data-field=""
        data-role="adv-bodyar"
        data-wide=""
        dir="rtl"
        minRows={2}
        aria-label={t.advBodyAr}
        placeholder={t.advBodyAr}
        value={fields.bodyAr}
        onChange={(event) => onChange({ bodyAr: event.target.value })}
      />
      <AutoGrowTextarea
        data-field=""
        data-role="adv-bodyen"
        data-wide=""
        dir="ltr"
        minRows={2}
        aria-label={t.advBodyEn}
        placeholder={t.advBodyEn}
        value={fields.body}
        onChange={(event) => onChange({ body: event.target.value })}
      />
      <div data-wide="">
        <ShareToggle
          shared={fields.shareToPatient}
          onToggle={() => onChange({ shareToPatient: !fields.shareToPatient })}
        />
      </div>
    </Form>
  );
}
