// After a restore: which of the clinic's files couldn't be brought back. Of pictures and other files in a patient's chart it
// says whose they are and from which day, so that somebody can take them again.
import { useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { counted } from "../../../data/tables/counted.ts";
import { formatsIn } from "../../../data/tables/date-formats.ts";
import { noonOf } from "../../../data/tables/day-keys.ts";
import { ShowMore } from "../../../kit/capped-list/ShowMore.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { useClinicRead, verdictOf } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { namesOf } from "../patient-names.ts";
import styles from "./LostPictures.module.css";
import type { LostPicture } from "./restore-clinic.ts";

/**
 * Arabic needs more forms than English: 2 takes the dual sentence, which has no number in it, and
 * 6 takes `few`. A form that leaves out {n} spells its number in words, so it fits that one count
 * alone.
 */
const COPY = {
  en: {
    lost: counted("en", {
      one: "1 file could not be brought back, because it is missing or damaged in this archive.",
      other: "{n} files could not be brought back, because they are missing or damaged in this archive.",
    }),
    whose: "The patients they belong to, and the day each one was added:",
    deleted: "A deleted patient",
    others: counted("en", {
      one: "1 file belongs to no patient, like the logo or a picture of the public site, or had been deleted.",
      other:
        "{n} files belong to no patient, like the logo or pictures of the public site, or had been deleted.",
    }),
  },
  ar: {
    lost: counted("ar", {
      one: "تعذّرت استعادة ملف واحد لأنه مفقود أو تالف في هذا الأرشيف.",
      two: "تعذّرت استعادة ملفين لأنهما مفقودان أو تالفان في هذا الأرشيف.",
      few: "تعذّرت استعادة {n} ملفات لأنها مفقودة أو تالفة في هذا الأرشيف.",
      many: "تعذّرت استعادة {n} ملفاً لأنها مفقودة أو تالفة في هذا الأرشيف.",
      other: "تعذّرت استعادة {n} ملف لأنها مفقودة أو تالفة في هذا الأرشيف.",
    }),
    whose: "المرضى أصحاب هذه الملفات، ويوم إضافة كل ملف:",
    deleted: "مريض محذوف",
    others: counted("ar", {
      one: "ملف واحد لا يخصّ مريضاً، كالشعار أو صور الموقع، أو كان محذوفاً.",
      two: "ملفان لا يخصّان مريضاً، كالشعار أو صور الموقع، أو كانا محذوفين.",
      few: "{n} ملفات لا تخصّ مريضاً، كالشعار أو صور الموقع، أو كانت محذوفة.",
      many: "{n} ملفاً لا تخصّ مريضاً، كالشعار أو صور الموقع، أو كانت محذوفة.",
      other: "{n} ملف لا تخصّ مريضاً، كالشعار أو صور الموقع، أو كانت محذوفة.",
    }),
  },
};

const DAY = formatsIn({ day: "numeric", month: "short", year: "numeric" });

/** So many patients are named at first. */
const FIRST = 10;

/**
 * `files` counts everything that was lost, and `lost` holds just the files that can be traced to a
 * patient, so the difference is what belongs to none: 6 files with 4 in `lost` give "2 files".
 * With equal numbers that sentence is left out. With an empty `lost` the patients aren't even
 * read, because `Patients` isn't mounted.
 */
export function LostPictures({ files, lost }: { files: number; lost: LostPicture[] }) {
  const { lang } = useStaff();
  const copy = COPY[lang];
  return (
    <div className={styles.lost} data-ds-recovery-lost="">
      <strong>{copy.lost(files)}</strong>
      {lost.length > 0 && <Patients lost={lost} />}
      {files > lost.length && <p data-ds-lost-others="">{copy.others(files - lost.length)}</p>}
    </div>
  );
}

/**
 * The rows wait for the patient list. Drawn earlier, they would call everybody a deleted patient,
 * since that is what an id without a name becomes. Until then, and when the read fails,
 * `ListReadState` stands in their place and offers the retry.
 */
function Patients({ lost }: { lost: LostPicture[] }) {
  const { t, lang, isAr } = useStaff();
  const copy = COPY[lang];
  const patients = useClinicRead("listPatients", "");
  const [isWhole, setWhole] = useState(false);
  // Empty until the read has an answer; nothing is looked up in it before that.
  const names = new Map(namesOf(patients.value ?? [], isAr));
  // A Map keeps the order in which its keys were first added, so patients and their days appear in
  // the order of `lost`, without sorting.
  const rows = [...daysByPatient(lost)];
  // The cut counts patients, not files. Of 300 rows 10 are shown and `ShowMore` is told of 290;
  // after the click both lengths are equal and it is told of 0.
  const shown = isWhole ? rows : rows.slice(0, FIRST);
  return (
    <>
      <p>{copy.whose}</p>
      {patients.value && (
        <ul>
          {shown.map(([patientId, days]) => (
            <li key={patientId}>
              {joinParts([
                <b key="name">{names.get(patientId) ?? copy.deleted}</b>,
                ...[...days].map(([day, count]) => (
                  <span key={day} className={styles.day}>
                    {DAY[lang].format(noonOf(day))}
                    {count > 1 && ` (${count})`}
                  </span>
                )),
              ])}
            </li>
          ))}
        </ul>
      )}
      {patients.value && (
        <ShowMore hidden={rows.length - shown.length} onClick={() => setWhole(true)} isAr={isAr} />
      )}
      <ListReadState
        verdict={verdictOf(patients)}
        scope="lost-pictures"
        isAr={isAr}
        loadingText={t.skLoading}
        onRetry={patients.retry}
        compact
      />
    </>
  );
}

/** How many are lost of each patient's days. */
function daysByPatient(lost: LostPicture[]): Map<Id, Map<string, number>> {
  // Patient id to day to count. Sara on 9 March twice, then `gone`, then Sara on 2 March gives
  // sara: {9 March: 2, 2 March: 1} and gone: {31 December: 1}.
  const patients = new Map<Id, Map<string, number>>();
  for (const { patientId, date } of lost) {
    const days = patients.get(patientId) ?? new Map<string, number>();
    // `Map.set` returns the map itself, so this line raises the day's count and also stores the
    // inner map, which matters for a patient met for the first time. Setting a known patient again
    // doesn't move their row.
    patients.set(patientId, days.set(date, (days.get(date) ?? 0) + 1));
  }
  return patients;
}
