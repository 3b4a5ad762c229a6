// Where the clinic's owner or a content admin writes what stands at the head of all papers. The clinic stores all fields at
// once, so nothing can be saved before it has said what they hold now.
import { type FormEvent, useEffect, useId, useState } from "react";
import { savePrintHeader } from "../../../../data/clinic-data/print-header.ts";
import { isSame } from "../../../../data/is-same.ts";
import type { PrintHeader, PrintHeaderForm } from "../../../../data/records/billing.ts";
import { statusOf } from "../../../../data/requests/request-errors.ts";
import { Layer } from "../../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../../kit/layers/LayerFrame.tsx";
import { useOneWrite } from "../../../../kit/use-one-write.ts";
import { useWarnWhileOpen } from "../../../workspace/drafts.tsx";
import type { Read } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./PrintBrandEditor.module.css";

/**
 * `fieldOf` looks up labels and hints here by field name, so a new form field needs its key in
 * both languages.
 */
const COPY = {
  en: {
    title: "Clinic header for print",
    lede: "This is what patients see printed on every prescription and report — name, address, phone, email and website.",
    readOnly: "Read-only — only the clinic owner or an assigned content admin can edit these details.",
    unread: "The clinic’s details could not be read, so they can’t be edited now.",
    copy: "No connection — these are the details last seen on this device. They can be edited once the clinic answers.",
    refused: "Only the clinic owner or an assigned content admin can save these details.",
    failed: "Could not save — please try again.",
    name: "Clinic name",
    nameAr: "Clinic name (Arabic)",
    addressEn: "Address",
    addressAr: "Address (Arabic)",
    phone: "Phone",
    email: "Email",
    website: "Website",
    rxSignatureDefault: "Default signature line",
    rxNextVisitDefault: "Default next-appointment note",
    hints: {
      rxSignatureDefault:
        "Used only when a print can’t tell which dentist to name — never replaces the real prescriber.",
      rxNextVisitDefault: "Shown only when the patient has no upcoming booking yet.",
    },
  },
  ar: {
    title: "بيانات العيادة على الطباعة",
    lede: "هذه البيانات تظهر مطبوعة على كل وصفة وتقرير — الاسم، العنوان، الهاتف، البريد الإلكتروني والموقع الإلكتروني.",
    readOnly: "للعرض فقط — يمكن لمالك العيادة أو مسؤول المحتوى المُعيَّن فقط تعديل هذه البيانات.",
    unread: "تعذّرت قراءة بيانات العيادة، فلا يمكن تعديلها الآن.",
    copy: "لا يوجد اتصال — هذه آخر بيانات محفوظة على هذا الجهاز، ويمكن تعديلها عندما يعود الاتصال.",
    refused: "يمكن لمالك العيادة أو مسؤول المحتوى المُعيَّن فقط حفظ هذه البيانات.",
    failed: "تعذّر الحفظ — يرجى المحاولة مجدداً.",
    name: "اسم العيادة (بالإنجليزية)",
    nameAr: "اسم العيادة (بالعربية)",
    addressEn: "العنوان (بالإنجليزية)",
    addressAr: "العنوان (بالعربية)",
    phone: "الهاتف",
    email: "البريد الإلكتروني",
    website: "الموقع الإلكتروني",
    rxSignatureDefault: "سطر التوقيع الافتراضي",
    rxNextVisitDefault: "ملاحظة الموعد القادم الافتراضية",
    hints: {
      rxSignatureDefault:
        "يُستخدم فقط عندما لا يمكن تحديد الطبيب المُعالِج تلقائياً — لا يستبدل اسم الطبيب الفعلي أبداً.",
      rxNextVisitDefault: "تظهر فقط عندما لا يوجد للمريض موعد قادم محجوز.",
    },
  },
};

/**
 * Gives the order of the inputs on the form. The two lists are drawn with a rule between them, and
 * a field in neither can't be edited here.
 */
const HEAD = ["name", "nameAr", "addressEn", "addressAr", "phone", "email", "website"] as const;
const DEFAULTS = ["rxSignatureDefault", "rxNextVisitDefault"] as const;

const LATIN = { dir: "ltr" } as const;
/**
 * Spread after `dir="auto"` in `fieldOf`, so these three run left to right even on an Arabic
 * screen, while the others follow their own text.
 */
const INPUTS: { [Name in keyof PrintHeaderForm]?: { dir: "ltr"; placeholder?: string } } = {
  phone: LATIN,
  email: LATIN,
  website: { ...LATIN, placeholder: "https://…" },
};

const FORBIDDEN = 403;

type PrintBrandEditorProps = {
  /** `useLetterhead().header`; it gets what was saved. */
  header: Read<PrintHeader>;
  /**
   * When false, the details are shown in disabled inputs with a read-only note, and Save isn't
   * drawn.
   */
  canEdit: boolean;
  /**
   * Called after a successful save as well as on cancelling. A failed save doesn't call it, so the
   * form stays open with its text.
   */
  onClose: () => void;
};

export function PrintBrandEditor({ header, canEdit, onClose }: PrintBrandEditorProps) {
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  // Only what was typed, so that the other fields keep what a colleague has saved meanwhile.
  const [typed, setTyped] = useState<Partial<PrintHeaderForm>>({});
  // The message of the last failed save, emptied when the next one starts. Failed reads are told
  // separately, through `problem`.
  const [fault, setFault] = useState("");
  const { busy, run } = useOneWrite();
  const { value, failure, signals, reload } = header;
  // Asks the clinic again on opening, since the value at hand may be older. `void` keeps the
  // promise from being returned, because React would take it for a cleanup function.
  useEffect(() => void reload(), [reload]);

  // A value alone isn't enough: it may have stayed from before a failed read, or come from this
  // device's copy. Saving needs an answer of the clinic itself.
  const isKnown = value !== undefined && failure === undefined && !signals.servedFromCache;
  // A failure is told before a cached copy when both hold. During a first read neither does, so
  // there is no message yet and Save is merely disabled.
  const problem = failure !== undefined ? copy.unread : signals.servedFromCache ? copy.copy : "";
  // Stays true once a field has been touched, even if its old text is typed again, because names
  // are never taken out of `typed`. It keeps all inputs open, not just the touched one.
  const isTyping = Object.keys(typed).length > 0;
  // Compares contents rather than asking `isTyping`: if the phone goes from "0770" to "07701" and
  // back, nothing would be lost and no warning is needed.
  useWarnWhileOpen(!isSame({ ...value, ...typed }, value ?? {}));
  // What was typed comes first, then what was read, then blank. It has to be `??`: with `||`, a
  // phone that was cleared to "" would jump back to the stored "0770".
  const textOf = (name: keyof PrintHeaderForm): string => typed[name] ?? value?.[name] ?? "";

  const save = (event: FormEvent) => {
    event.preventDefault();
    // The same conditions that show and enable the Save button, checked here too so that
    // submitting the form by another way can't write over details that weren't read.
    if (!canEdit || !isKnown) return;
    void run(async () => {
      setFault("");
      try {
        // Only the typed fields are handed over. Passing the whole form would send this screen's
        // older values for fields that a colleague has changed since.
        const saved = await savePrintHeader(typed);
        // Puts the saved details into the read that the caller passed in, before closing, so the
        // caller's letterhead shows them without waiting for another read.
        header.change(() => saved);
        onClose();
      } catch (error) {
        // `typed` is left as it is, so the person can press Save again. A 403 gets its own words
        // because trying again wouldn't help.
        setFault(statusOf(error) === FORBIDDEN ? copy.refused : copy.failed);
      }
    });
  };

  // A prefix for the ids of inputs and hints, so that labels still point to the right input if the
  // page has another element named "phone" or "email".
  const id = useId();
  // Draws one field with its label and, if it has one, its hint. Called through `map`, hence the
  // key on the outer element.
  const fieldOf = (name: keyof PrintHeaderForm) => {
    // False for a field without a hint, which then gets neither the paragraph nor an
    // `aria-describedby` pointing to nothing.
    const hint = name in copy.hints && copy.hints[name as keyof typeof copy.hints];
    return (
      <div key={name} className={styles.field}>
        <label htmlFor={id + name}>{copy[name]}</label>
        <input
          id={id + name}
          aria-describedby={hint ? `${id}${name}-hint` : undefined}
          data-field=""
          dir="auto"
          autoComplete="off"
          {...INPUTS[name]}
          // Somebody who is typing goes on when the connection is lost, and saves when it is back.
          disabled={!canEdit || !(isKnown || isTyping)}
          readOnly={busy}
          value={textOf(name)}
          onChange={(event) => setTyped({ ...typed, [name]: event.target.value })}
        />
        {hint && <p id={`${id}${name}-hint`}>{hint}</p>}
      </div>
    );
  };

  // During a save the layer is told it is busy, Cancel is disabled and the inputs are read-only,
  // so the text can't drift from what is being sent.
  return (
    <Layer kind="dialog" onClose={onClose} busy={busy} className={styles.panel}>
      <LayerFrame
        title={copy.title}
        lede={copy.lede}
        close={{ "aria-label": t.cancel }}
        onSubmit={save}
        data-print-brand-editor=""
        foot={
          <div className={styles.foot}>
            {fault && <p role="alert">{fault}</p>}
            <button type="button" data-btn="back" disabled={busy} onClick={onClose}>
              {t.cancel}
            </button>
            {canEdit && (
              <button type="submit" data-btn="solid" disabled={busy || !isKnown}>
                {busy ? t.printEditSaving : t.save}
              </button>
            )}
          </div>
        }
      >
        <div className={styles.form} aria-busy={busy || header.isLoading}>
          {!canEdit && (
            <p className={styles.note} role="note">
              {copy.readOnly}
            </p>
          )}
          {problem && (
            <div className={styles.note} role="alert">
              <p>{problem}</p>
              <button type="button" data-btn="back" onClick={header.retry}>
                {t.staffRetry}
              </button>
            </div>
          )}
          {value && (
            <>
              {HEAD.map(fieldOf)}
              <hr />
              {DEFAULTS.map(fieldOf)}
            </>
          )}
        </div>
      </LayerFrame>
    </Layer>
  );
}
