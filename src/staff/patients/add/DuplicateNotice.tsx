// Says that other files have the new patient's phone number already, and offers those that may be theirs. Families share phones,
// so a new file is possible.
import { type CSSProperties, useEffect, useId, useRef } from "react";
import type { AddPatientResult } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { counted } from "../../../data/tables/counted.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { restMovedRows } from "../../../kit/moved-rows.ts";
import { AUTO_DIR, type Lang } from "../../../shell/boot/language.ts";
import { LikelyFile, OtherName } from "../../staff-kit/booking-file/LikelyFile.tsx";
import { likeliestFirst } from "../../staff-kit/booking-file/likeliest-first.ts";
import { useFilesWithPhone } from "../../staff-kit/booking-file/use-files-with-phone.ts";
import { useTellApart } from "../../staff-kit/patient-picker/use-tell-apart.ts";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./DuplicateNotice.module.css";
import type { PatientFields } from "./patient-fields.ts";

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

/** Of a large family the likeliest. */
const MOST_FILES = 5;

type DuplicateNoticeProps = {
  duplicate: Duplicate;
  /** The new patient, as typed. */
  fields: PatientFields;
  busy: boolean;
  disabled: boolean;
  onOpen: (id: Id) => void;
  onCreate: () => void;
};

export function DuplicateNotice(props: DuplicateNoticeProps) {
  const { duplicate, fields, busy, disabled, onOpen, onCreate } = props;
  const { lang, isAr, t } = useStaff();
  const copy = COPY[lang];
  const isOnline = useIsOnline();
  const { files, seen, hasFailed, retry } = useFilesWithPhone(fields.mobilePhone);
  const tellApart = useTellApart(seen);
  const who = { name: fields.fullName, nameAr: "" };
  const likeliest = likeliestFirst(who, seen).slice(0, MOST_FILES);
  const count = Math.max(duplicate.duplicateCount, seen.length);
  const only = count === 1 ? likeliest[0] : undefined;
  // The device's copy may lack some of them.
  const isKnown = files !== null || seen.length >= count;
  const isUnread = !isKnown && (hasFailed || !isOnline);
  const loading = !isKnown && !isUnread && t.skLoading;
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
      {count === 1 && (only || loading) && (
        <p>
          {copy.existing}{" "}
          {only ? (
            <>
              <strong {...AUTO_DIR}>{inLanguage(only.fullName, only.fullNameAr, isAr)}</strong>{" "}
              {only.age !== null && t.patientAge(only.age)} <OtherName who={who} file={only} />
            </>
          ) : (
            loading
          )}
        </p>
      )}
      <p id={`${id}text`}>{copy.text(count)}</p>
      <div ref={restMovedRows} className={styles.choice}>
        {count > 1 && (
          <ul className={styles.files} style={{ "--files": Math.min(count, MOST_FILES) } as CSSProperties}>
            {likeliest.map((file) => (
              <li key={file.id}>
                <LikelyFile {...{ who, file }} mark={tellApart(file)} onClick={() => onOpen(file.id)} />
              </li>
            ))}
            {likeliest.length === 0 && loading && <li>{loading}</li>}
          </ul>
        )}
        {isUnread && (
          <p className={styles.unread}>
            {t.filesUnread}
            <button type="button" data-btn="back" onClick={retry}>
              {t.staffRetry}
            </button>
          </p>
        )}
        <div className={styles.ways} data-row="">
          {count === 1 && (
            <button
              type="button"
              data-btn="solid"
              data-add-dup-open="1"
              onClick={() => onOpen(only?.id ?? duplicate.duplicateOf)}
            >
              {copy.open}
            </button>
          )}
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
      </div>
    </section>
  );
}
