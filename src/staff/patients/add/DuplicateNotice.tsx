// Says that another file has the new patient's phone number already. Families share phones, so a new file is possible.
import { useEffect, useId, useRef } from "react";
import type { AddPatientResult } from "../../../data/records/patients.ts";
import { counted } from "../../../data/tables/counted.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { AUTO_DIR, type Lang } from "../../../shell/boot/language.ts";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./DuplicateNotice.module.css";

const AR_WAYS = "افتح الملف الموجود أو أنشئ ملفاً جديداً على أي حال.";

const COPY = {
  en: {
    title: "A file with this number already exists",
    text: counted("en", {
      one: "Open the existing file, or create a new one anyway.",
      other: "{n} files share this number. Open the existing file, or create a new one anyway.",
    }),
    existing: "The existing file:",
    open: "Open the existing file",
    create: "Create a new file anyway",
  },
  ar: {
    title: "يوجد ملف بهذا الرقم",
    text: counted("ar", {
      one: "افتح الملف الموجود، أو أنشئ ملفاً جديداً على أي حال.",
      two: `ملفان يحملان هذا الرقم. ${AR_WAYS}`,
      few: `{n} ملفات تحمل هذا الرقم. ${AR_WAYS}`,
      many: `{n} ملفاً تحمل هذا الرقم. ${AR_WAYS}`,
      other: `{n} ملف يحمل هذا الرقم. ${AR_WAYS}`,
    }),
    existing: "الملف الموجود:",
    open: "افتح الملف الموجود",
    create: "أنشئ ملفاً جديداً على أي حال",
  },
};

export const duplicateTitle = (lang: Lang) => COPY[lang].title;

export type Duplicate = Extract<AddPatientResult, { duplicate: true }>;

type DuplicateNoticeProps = {
  duplicate: Duplicate;
  busy: boolean;
  disabled: boolean;
  onOpen: () => void;
  onCreate: () => void;
};

export function DuplicateNotice({ duplicate, busy, disabled, onOpen, onCreate }: DuplicateNoticeProps) {
  const { lang, isAr } = useStaff();
  const copy = COPY[lang];
  const { value: patient } = useClinicRead("getPatient", duplicate.duplicateOf);
  const id = useId();
  const notice = useRef<HTMLElement>(null);
  // The notice takes the focus, not a button: an Enter that is still held down would press it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each answer of the server is news
  useEffect(() => notice.current?.focus(), [duplicate]);
  return (
    <section
      ref={notice}
      className={styles.notice}
      tabIndex={-1}
      aria-labelledby={`${id}title`}
      aria-describedby={`${id}text`}
      data-add-dup-warn="1"
    >
      <h3 id={`${id}title`}>{copy.title}</h3>
      {patient && (
        <p>
          {copy.existing}{" "}
          <strong {...AUTO_DIR}>{inLanguage(patient.fullName, patient.fullNameAr, isAr)}</strong>
        </p>
      )}
      <p id={`${id}text`}>{copy.text(duplicate.duplicateCount)}</p>
      <div className={styles.ways}>
        <button type="button" data-btn="solid" data-add-dup-open="1" onClick={onOpen}>
          {copy.open}
        </button>
        <button
          type="button"
          data-btn="back"
          data-add-dup-anyway="1"
          disabled={disabled}
          aria-busy={busy}
          onClick={onCreate}
        >
          {copy.create}
        </button>
      </div>
    </section>
  );
}
