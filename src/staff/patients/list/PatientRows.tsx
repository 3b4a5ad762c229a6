// The patients that were found. A row opens the patient's file. Only the first rows of a long list are rendered.
import { type KeyboardEvent, memo, type RefObject, useLayoutEffect, useRef, useState } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { conditionOf } from "../../../data/tables/patient-condition.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { ListEnd } from "../../../kit/list-window/ListEnd.tsx";
import { rest } from "../../../kit/moved-rows.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import {
  STAFF_ROW_CLASS,
  StaffRowStyle,
  staffChipStyle,
  staffHeadBand,
  staffHeadCell,
  staffRowBox,
} from "../../../kit/staff-row/staff-row.tsx";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { AUTO_DIR, type Lang } from "../../../shell/boot/language.ts";
import { PatientFlags } from "../../staff-kit/PatientFlags.tsx";
import { useTellApart } from "../../staff-kit/patient-picker/use-tell-apart.ts";
import type { StaffTexts } from "../../workspace/dictionary/en.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import styles from "./PatientRows.module.css";

const CHIP = staffChipStyle("var(--ink-soft)", "var(--chip-bg)", "var(--card-line)");
const TINT = { background: "var(--staff-row-ground, color-mix(in srgb, var(--ink) 2.5%, transparent))" };

type PatientRowsProps = {
  patients: Patient[];
  /** These, and others whom the list knows and doesn't show. They may have the same names. */
  known: Patient[];
  windowSize: number;
  /** The person has scrolled near the last rendered row. */
  onNearEnd: () => void;
  /** Must be a stable function, or every row renders again. */
  onOpen: (patient: Patient) => void;
  /** The patient whose file the person has just left. */
  openedId: string | undefined;
  /** Moves the focus back to the search field. */
  onLeave: () => void;
  /** The rows still answer an earlier search. */
  isBehind: boolean;
  /** What the person has chosen to see. While that is the same, rows move only by themselves. */
  chosen: string;
  /** Something stands above the rows. */
  isPushed: boolean;
};

export function PatientRows(props: PatientRowsProps) {
  const { patients, known, windowSize, onNearEnd, onOpen, openedId } = props;
  const { onLeave, isBehind, chosen, isPushed } = props;
  const { t, lang } = useStaff();
  const { isPhone } = usePhoneTier();
  const shared = { t, lang, zone: useClinicZone(), isPhone, onOpen };
  const tellApart = useTellApart(known);
  const rendered = patients.slice(0, windowSize);
  /** The only row that the Tab key stops at. The arrow keys lead to the others. */
  const [stopId, setStopId] = useState(openedId);
  const stop = rendered.find(({ id }) => id === stopId) ?? rendered[0];
  const list = useRef<HTMLUListElement>(null);
  useRestAfterMoves(list, chosen, `${isPushed} ${rendered.map(({ id }) => id).join(" ")}`);
  const columns = [t.plColName, t.plColPhone, t.plColCondition, t.plColSince, t.plColStatus];
  return (
    <div className={styles.list} data-role="profiles-list" aria-busy={isBehind}>
      <StaffRowStyle />
      {!isPhone && (
        <div className={styles.head} style={staffHeadBand("compact")} aria-hidden="true">
          {columns.map((name) => (
            <span key={name} style={staffHeadCell()}>
              {name}
            </span>
          ))}
        </div>
      )}
      <ul
        ref={list}
        className={styles.rows}
        onFocus={({ target }) => setStopId(target.dataset.patientId)}
        onKeyDown={(event) => moveByKey(event, onLeave)}
      >
        {rendered.map((patient, place) => (
          <PatientRow
            key={patient.id}
            patient={patient}
            mark={tellApart(patient)}
            isTinted={place % 2 === 1}
            isStop={patient === stop}
            {...shared}
          />
        ))}
      </ul>
      {patients.length > windowSize && (
        <ListEnd key={windowSize} onNear={onNearEnd} data-role="profiles-sentinel" />
      )}
    </div>
  );
}

/** Somebody may aim at a row while a colleague's new patient comes in above it. More rows at the end move none. */
function useRestAfterMoves(list: RefObject<HTMLElement | null>, chosen: string, places: string): void {
  const before = useRef({ chosen, places });
  useLayoutEffect(() => {
    const last = before.current;
    before.current = { chosen, places };
    const isLonger = places.startsWith(last.places) || last.places.startsWith(places);
    if (list.current && last.chosen === chosen && !isLonger) rest(list.current);
  }, [list, chosen, places]);
}

/** The arrows move from row to row. Up from the first row, or typing a letter, leads back to the search field. */
function moveByKey(event: KeyboardEvent<HTMLElement>, onLeave: () => void): void {
  const { key, ctrlKey, metaKey, altKey } = event;
  const row = (event.target as HTMLElement).closest("li");
  const next = { ArrowDown: row?.nextElementSibling, ArrowUp: row?.previousElementSibling }[key];
  if (key === "ArrowDown" || key === "ArrowUp") event.preventDefault(); // the page would scroll
  // The browser types the letter into the search field, because that has the focus by then.
  const isLetter = key.length === 1 && key !== " " && !ctrlKey && !metaKey && !altKey;
  if (next) next.querySelector("button")?.focus();
  else if (key === "ArrowUp" || isLetter) onLeave();
}

type PatientRowProps = {
  patient: Patient;
  /** Tells them from somebody with the same name. */
  mark: string | null;
  isTinted: boolean;
  isStop: boolean;
  t: StaffTexts;
  lang: Lang;
  zone: string;
  isPhone: boolean;
  onOpen: (patient: Patient) => void;
};

/** Takes everything as props: reading the staff context here would render all rows again whenever it changes. */
const PatientRow = memo(function PatientRow(props: PatientRowProps) {
  const { patient, mark, isTinted, isStop, t, lang, zone, isPhone, onOpen } = props;
  const { fullName, fullNameAr, username } = patient;
  const name = inLanguage(fullName, fullNameAr, lang === "ar");
  return (
    <li>
      <button
        type="button"
        className={`${STAFF_ROW_CLASS} ${styles.row}`}
        style={{ ...staffRowBox("compact", isPhone), ...(isTinted && TINT) }}
        tabIndex={isStop ? 0 : -1}
        data-btn="card"
        data-patient-id={patient.id}
        onClick={(event) => void (isSecondPress(event) || onOpen(patient))}
      >
        <span className={styles.line}>
          <span className={styles.who}>
            <span className={styles.name} data-empty={!name || undefined} {...AUTO_DIR}>
              {name || t.rbUnnamed}
            </span>
            {username && <UsernameTag username={username} />}
          </span>
          <span className={styles.marks}>
            <PatientFlags {...{ patient, lang }} />
          </span>
        </span>
        <span className={styles.line}>
          <span className={styles.phone}>
            <bdi dir="ltr">{formatPhoneDisplay(patient.mobilePhone)}</bdi>
            {mark && <small data-role="pl-namesake">{mark}</small>}
          </span>
          <span className={styles.condition}>
            <span style={CHIP} data-role="pl-condition-chip" {...AUTO_DIR}>
              {conditionOf(patient, lang)}
            </span>
          </span>
          <span className={styles.since}>{fmtDMY(patient.createdAt, zone)}</span>
        </span>
      </button>
    </li>
  );
});

const UsernameTag = ({ username }: { username: string }) => (
  <bdi className={styles.username} dir="ltr" title={username} data-role="pl-username">
    {username}
  </bdi>
);
