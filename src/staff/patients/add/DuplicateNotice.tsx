// Says that other files have the new patient's phone number or name already, and offers those that may be theirs. Families share
// phones and many people a name, so a new file is possible.
import { type CSSProperties, useEffect, useId, useRef } from "react";
import type { AddPatientResult, Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { counted } from "../../../data/tables/counted.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { likeliestFirst } from "../../../data/tables/likeliest-first.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { restDimmed, restMovedRows } from "../../../kit/moved-rows.ts";
import { AUTO_DIR, type Lang } from "../../../shell/boot/language.ts";
import { LikelyFile, OtherName } from "../../staff-kit/booking-file/LikelyFile.tsx";
import { useTellApart } from "../../staff-kit/patient-picker/use-tell-apart.ts";
import { useFilesWithPhone } from "../../workspace/reads/use-files-with-phone.ts";
import { useIsOnline } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./DuplicateNotice.module.css";
import type { PatientFields } from "./patient-fields.ts";

const AR_WAYS = "افتح الملف الموجود أو أنشئ ملفاً جديداً على أي حال.";

const enText = (shared: string) =>
  counted("en", {
    one: "Open the existing file, or create a new one anyway.",
    other: `{n} files share ${shared}. Open the existing file, or create a new one anyway.`,
  });
const arText = (shared: string) =>
  counted("ar", {
    one: "افتح الملف الموجود، أو أنشئ ملفاً جديداً على أي حال.",
    two: `ملفان يحملان ${shared}. ${AR_WAYS}`,
    few: `{n} ملفات تحمل ${shared}. ${AR_WAYS}`,
    many: `{n} ملفاً تحمل ${shared}. ${AR_WAYS}`,
    other: `{n} ملف يحمل ${shared}. ${AR_WAYS}`,
  });

const COPY = {
  en: {
    number: { title: "A file with this number already exists", text: enText("this number") },
    name: { title: "A file with this name already exists", text: enText("this name") },
    existing: "The existing file:",
    open: "Open the existing file",
    create: "Create a new file anyway",
  },
  ar: {
    number: { title: "يوجد ملف بهذا الرقم", text: arText("هذا الرقم") },
    name: { title: "يوجد ملف بهذا الاسم", text: arText("هذا الاسم") },
    existing: "الملف الموجود:",
    open: "افتح الملف الموجود",
    create: "أنشئ ملفاً جديداً على أي حال",
  },
};

export type Duplicate = Extract<AddPatientResult, { duplicate: true }> & {
  /** The name by which the form has found the files, before the clinic was asked. */
  foundBy?: string;
  /** The files, when they have the name in common and not the number. */
  namesakes?: Patient[];
};

const wordsOf = ({ namesakes }: Duplicate, lang: Lang) => COPY[lang][namesakes ? "name" : "number"];

export const duplicateTitle = (duplicate: Duplicate, lang: Lang) => wordsOf(duplicate, lang).title;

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
  const words = wordsOf(duplicate, lang);
  const { namesakes } = duplicate;
  const withPhone = useFilesWithPhone(fields.mobilePhone, !namesakes);
  const { files, hasFailed, retry } = withPhone;
  const seen = namesakes ?? withPhone.seen;
  const tellApart = useTellApart(seen);
  const who = { name: fields.fullName, nameAr: "" };
  // Nobody can know which namesake is the likeliest.
  const most = namesakes?.length ?? MOST_FILES;
  const likeliest = likeliestFirst(who, seen).slice(0, most);
  const count = Math.max(duplicate.duplicateCount, seen.length);
  const only = count === 1 ? likeliest[0] : undefined;
  // The device's copy may lack some of them.
  const isKnown = files !== null || seen.length >= count;
  const isUnread = !isKnown && (hasFailed || !isOnline);
  const loading = !isKnown && !isUnread && t.skLoading;
  /** What tells the file from the others. Namesakes may be asked for their former number. */
  const detailOf = (file: Patient): string => {
    const age = tellApart(file) ?? (file.age === null ? "" : t.patientAge(file.age));
    // In one piece, because it is read out.
    const number = formatPhoneDisplay(file.mobilePhone).replaceAll(" ", "\u00a0");
    const phone = namesakes && number && `\u2066${number}\u2069`;
    return [age, phone].filter(Boolean).join(" · ");
  };
  const id = useId();
  const notice = useRef<HTMLElement>(null);
  // The notice takes the focus, not a button: an Enter that is still held down would press it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each answer of the server is news
  useEffect(() => notice.current?.focus(), [duplicate]);
  const ways = useRef<HTMLDivElement>(null);
  const answered = useRef(words);
  useEffect(() => {
    // The button for a new file stays where it was pressed, but now it answers another question.
    if (answered.current !== words && ways.current) restDimmed(ways.current);
    answered.current = words;
  }, [words]);
  return (
    <section
      ref={notice}
      className={styles.notice}
      tabIndex={-1}
      aria-labelledby={`${id}title`}
      aria-describedby={`${id}text`}
      data-add-dup-warn="1"
    >
      <h3 id={`${id}title`}>{words.title}</h3>
      {count === 1 && (only || loading) && (
        <p>
          {copy.existing}{" "}
          {only ? (
            <>
              <strong {...AUTO_DIR}>{inLanguage(only.fullName, only.fullNameAr, isAr)}</strong>{" "}
              {detailOf(only)} <OtherName who={who} file={only} />
            </>
          ) : (
            loading
          )}
        </p>
      )}
      <p id={`${id}text`}>{words.text(count)}</p>
      <div ref={restMovedRows} className={styles.choice} data-kept-clear="">
        {count > 1 && (
          <ul className={styles.files} style={{ "--files": Math.min(count, most) } as CSSProperties}>
            {likeliest.map((file) => (
              <li key={file.id}>
                <LikelyFile {...{ who, file }} mark={detailOf(file)} onClick={() => onOpen(file.id)} />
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
        <div ref={ways} className={styles.ways} data-row="">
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
