// One doctor, with the clinic's hours or with their own.

import { useState } from "react";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { COPY } from "./copy.ts";
import { DayRows } from "./DayRows.tsx";
import styles from "./DoctorRow.module.css";
import type { DoctorHours } from "./hours-draft.ts";

type DoctorRowProps = {
  doctor: DoctorHours;
  times: string[];
  /**
   * Called when the row opens as well as when it folds. The dialog clears its message then.
   */
  onFold: () => void;
  onEdit: (change: Partial<DoctorHours>) => void;
};

/**
 * The doctor is passed to `DayRows` as the week, so changed days reach `onEdit` in the form it
 * takes. Ticking "follows" switches just that flag: days typed before stay in the draft and are
 * there again when it is unticked.
 */
export function DoctorRow({ doctor, times, onFold, onEdit }: DoctorRowProps) {
  const { isAr, lang } = useStaff();
  const { teamId, nameEn, nameAr, tagAr, follows } = doctor;
  // Kept here and not in the draft, so a save that replaces the doctors leaves the row open as
  // long as the `teamId` is the same.
  const [isOpen, setOpen] = useState(false);
  const toggle = () => {
    setOpen(!isOpen);
    onFold();
  };
  // Folding removes the day rows with their notes on changed days. The typed hours are safe in the
  // draft.
  return (
    <li className={styles.doctor} data-av-dentist={teamId}>
      <button
        type="button"
        data-btn="disclosure"
        aria-expanded={isOpen}
        data-av-dentist-toggle={teamId}
        onClick={toggle}
      >
        <span className={styles.name}>
          <b {...AUTO_DIR}>{inLanguage(nameEn, nameAr, isAr)}</b>
          {isAr && tagAr && <small>{tagAr}</small>}
        </span>
        {!follows && <span className={styles.ownHours} />}
        <Icon name="fold" />
      </button>
      {isOpen && (
        <div className={styles.hours}>
          <label className={styles.follows}>
            <input
              type="checkbox"
              data-av-dentist-follows={teamId}
              checked={follows}
              onChange={() => onEdit({ follows: !follows })}
            />
            {COPY[lang].follows}
          </label>
          {!follows && <DayRows scope={teamId} week={doctor} times={times} onChange={onEdit} />}
        </div>
      )}
    </li>
  );
}
