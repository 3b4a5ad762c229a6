// What staff ask for most about a patient. A press on a chip opens its text in the editor below the chips.

import type { ReactNode } from "react";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import type { Patient } from "../../../../data/records/patients.ts";
import { formatPhoneDisplay } from "../../../../data/tables/phones.ts";
import { copyText } from "../../../../kit/copy-text.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { SkeletonBlock } from "../../../../kit/skeletons/Skeletons.tsx";
import { telHref } from "../../../../kit/tel-href.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import hidden from "../../../../kit/visually-hidden.module.css";
import { AUTO_DIR, type Lang } from "../../../../shell/boot/language.ts";
import { PatientBalanceBadge } from "../../../staff-kit/payments/PatientBalanceBadge.tsx";
import { EDIT } from "../../../staff-kit/sections/InlineEdit.tsx";
import { useClinicReadWhen } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { UNDO } from "../../../workspace/undo.ts";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { useChart } from "../chart-context.tsx";
import { isSettled } from "../chart-records.ts";
import styles from "./HeadChips.module.css";
import { shownField } from "./shown-field.ts";
import "../../../staff-kit/sections/tap44.css";

/**
 * `swap` is read by the sex on the chip, `changed` by the sex just saved. A chip that shows female
 * is titled "Change to male", and the message after the press is `changed.male`, "Changed to
 * male".
 */
const COPY = {
  en: {
    call: "Call ",
    age: "Age",
    addAge: "Add age",
    swap: { female: "Change to male", male: "Change to female" },
    changed: { female: "Changed to female", male: "Changed to male" },
  },
  ar: {
    call: "اتصال بالرقم ",
    age: "العمر",
    addAge: "أضف العمر",
    swap: { female: "تغيير إلى ذكر", male: "تغيير إلى أنثى" },
    changed: { female: "تم التغيير إلى أنثى", male: "تم التغيير إلى ذكر" },
  },
};

export function HeadChips({ patient }: { patient: Patient }) {
  const { t, lang, isAr } = useStaff();
  const { patientId, records } = useChart();
  const copy = COPY[lang];
  const { mobilePhone, age } = patient;
  // Key and text are taken from the same call, so a press edits the field whose text the chip
  // shows. ChipEditor has an entry for the category in either language.
  const category = shownField(patient, "dentalConditionCategory", isAr);
  return (
    <div className={styles.chips}>
      <span className={styles.phone}>
        <CallLink phone={mobilePhone} />
        <EditChip field="id:mobilePhone" value={mobilePhone} name={t.mobile}>
          <bdi dir="ltr">{formatPhoneDisplay(mobilePhone)}</bdi>
        </EditChip>
      </span>
      <SexChip sex={patient.sex} />
      <EditChip field="id:age" value={age} name={copy.age} add={copy.addAge}>
        {ageInWords(age, lang)}
      </EditChip>
      <ComplaintChip />
      <EditChip
        field={category.key}
        value={category.text}
        name={t.conditionCategoryAdd}
        size="narrow"
        marks={{ "data-cat-edit": "" }}
      />
      <UsernameChip />
      {/* The invoices are read after the history, which shows first. */}
      {isSettled(records.baseline) && <PatientBalanceBadge patientId={patientId} />}
    </div>
  );
}

/**
 * `value` decides whether the chip counts as empty, while `children` merely replace how it is
 * drawn. A caller that formats its text, as the phone and the age do, still has to pass the raw
 * value.
 */
type EditChipProps = {
  /** Its key in the chart's text editor. */
  field: string;
  /**
   * Null, undefined and blank text count as empty; the number 0 does not.
   */
  value: string | number | null | undefined;
  /** What the text is called. Stands on the chip while there is no text. */
  name: string;
  /**
   * Stands on the empty chip in place of `name`, as "Add age" does for "Age".
   */
  add?: string;
  /** Stands before the text. */
  tag?: string;
  /** How much room a long text gets. */
  size?: "narrow" | "wide";
  /** The text as it is shown, when that is not `value`. */
  children?: ReactNode;
  /**
   * Spread onto the button after its own attributes, so a mark with the name of one of these would
   * replace it.
   */
  marks?: Record<`data-${string}`, string>;
};

/**
 * Holds no text of its own: it reads from the chart's editor whether its field is open, and a
 * press starts the edit there, upon which ChipEditor shows the input. A press while the field is
 * open does nothing, so an edit under way isn't started again.
 */
function EditChip({ field, value, name, add = name, tag, size, children, marks }: EditChipProps) {
  const { lang } = useStaff();
  const { editor } = useChart();
  const isEdited = editor.editing(field);
  const chip = useFocusBack(isEdited);
  const label = EDIT[lang] + name;
  // The value is turned into text before trimming, so numbers pass too: 0 becomes "0" and is
  // shown, "  " becomes "" and is empty. An empty chip has another style, shows `add`, and leaves
  // out the tag and the hidden label.
  const isEmpty = `${value ?? ""}`.trim() === "";
  return (
    <button
      ref={chip}
      type="button"
      className={[isEmpty ? styles.empty : styles.chip, size && styles[size]].filter(Boolean).join(" ")}
      title={label}
      aria-expanded={isEdited}
      data-tap44=""
      data-row=""
      {...marks}
      onClick={() => isEdited || editor.startEdit(field)}
    >
      {!isEmpty && <span className={hidden.hidden}>{label} — </span>}
      {tag && !isEmpty && <small>{tag}</small>}
      <b {...AUTO_DIR}>{isEmpty ? add : (children ?? value)}</b>
      <Icon name="pencil" />
    </button>
  );
}

/**
 * Stands beside the phone's EditChip and not inside it, because a link can't be nested in a
 * button. Where `telHref` gives nothing to dial, no link is drawn and the chip for editing
 * remains.
 */
function CallLink({ phone }: { phone: string }) {
  const { lang } = useStaff();
  const href = telHref(phone);
  const label = COPY[lang].call + formatPhoneDisplay(phone);
  return (
    href && (
      <a href={href} className={styles.call} aria-label={label} title={label} data-tap44="">
        <Icon name="call" />
      </a>
    )
  );
}

function SexChip({ sex }: Pick<Patient, "sex">) {
  const { t, lang, db, showToast } = useStaff();
  const { patientId, file } = useChart();
  const { busy, save } = useGuardedWrite();
  // What isn't "female" is shown as male, so the chip has two states and `other` is the one a
  // press saves.
  const shown = sex === "female" ? "female" : "male";
  const other = shown === "female" ? "male" : "female";

  // Shared by the press and its undo. The result of `save` tells `swap` whether to go on.
  const change = (next: Patient["sex"]) =>
    save(async () => {
      // The chart is changed after the database has answered, and with the sex from that answer,
      // not the one asked for. If the update throws, the next line isn't reached and the chip
      // stays as it was. The updater changes this one field of whatever is known by then, so other
      // changes made meanwhile aren't overwritten.
      const saved = await db.updatePatient(patientId, { sex: next });
      file.changePatient((known) => ({ ...known, sex: saved.sex }));
    });

  /** The chip lies beside others that people tap, and changes at once. */
  async function swap(): Promise<void> {
    // Without a successful save there is no message and nothing to undo. The undo keeps the
    // `shown` of the press: after female was changed to male it saves female, even though the chip
    // has been drawn anew since. It calls `change` and not `swap`, so undoing brings no second
    // message.
    if (!(await change(other))) return;
    showToast(COPY[lang].changed[other], { label: UNDO[lang], run: () => void change(shown) });
  }

  return (
    <button
      type="button"
      className={styles.chip}
      title={COPY[lang].swap[shown]}
      aria-busy={busy}
      data-tap44=""
      onClick={() => void swap()}
    >
      <b>{t[shown]}</b>
      <Icon name="swap" />
    </button>
  );
}

/** Can't be pressed before the history is read: the new text would take the place of one that nobody has seen. */
function ComplaintChip() {
  const { t } = useStaff();
  const { last, failure } = useChart().records.baseline;
  // Before the first answer there are two cases: a placeholder while nothing has failed, and
  // nothing at all after a failure. Once `last` is there the chip is shown, even with an empty
  // complaint, which can then be added.
  if (!last) return failure === undefined && <SkeletonBlock w={130} h={36} r={999} />;
  return <EditChip field="cc:chip" value={last.chiefComplaint} name={t.vd_chief} tag="CC" size="wide" />;
}

/** The patient's name in the portal. It is asked for once the chart shows who the patient is and their history. */
function UsernameChip() {
  const { t, showToast } = useStaff();
  const { patientId, records } = useChart();
  // Three things have to hold: the patient has been read, the history isn't loading, and the id
  // isn't a pending one. The hook is called on each render and takes the condition as an argument,
  // because hooks can't be called conditionally.
  const isNext = records.patient.last !== undefined && !records.baseline.isLoading && !isPendingId(patientId);
  const username = useClinicReadWhen(isNext, "getPortalUser", patientId).value?.username;
  if (!username) return null;

  // If copying fails, the message shows the username itself, so that it can still be read off.
  const copy = async () => showToast((await copyText(username)) ? t.pvUsernameCopied : username);

  return (
    <button
      type="button"
      className={styles.username}
      aria-label={`${t.pvUsernameCopyAria}: ${username}`}
      title={t.pvUsernameCopyAria}
      data-role="pv-username"
      data-tap44=""
      data-row=""
      onClick={() => void copy()}
    >
      <Icon name="copy" />
      <b dir="ltr">{username}</b>
    </button>
  );
}

/**
 * Gives the text for the age chip. In English 34 becomes "34 yrs" and 1 becomes "1 yr"; the plural
 * is left to Intl.
 */
function ageInWords(age: number | null | undefined, lang: Lang): string {
  // The empty text isn't seen: EditChip gets the same missing age as its `value` and shows "Add
  // age" instead. An age of 0 is a number and is written out.
  if (typeof age !== "number") return "";
  // `nu-latn` keeps the digits 0 to 9 in Arabic too, where the locale might otherwise bring its
  // own.
  const [locale, unitDisplay] =
    lang === "ar" ? (["ar-IQ-u-nu-latn", "long"] as const) : (["en", "short"] as const);
  return new Intl.NumberFormat(locale, { style: "unit", unit: "year", unitDisplay }).format(age);
}
