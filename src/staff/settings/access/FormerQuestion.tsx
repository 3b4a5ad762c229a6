// Asks whether a new colleague is a former one, who would get back all that is theirs. "Somebody else" has the focus.
import type { MouseEvent } from "react";
import type { FormerColleague } from "../../../data/records/administration.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useAccessTexts, useSeatName } from "./access-texts.ts";
import styles from "./FormerQuestion.module.css";

type FormerQuestionProps = {
  former: FormerColleague[];
  busy: boolean;
  /** Gets the id of the former colleague, or "none". */
  onAnswer: (answer: string) => void;
};

export function FormerQuestion({ former, busy, onAnswer }: FormerQuestionProps) {
  const copy = useAccessTexts();
  const nameOf = useSeatName();
  const zone = useClinicZone();
  const answer = (id: string) => ({
    type: "button" as const,
    "aria-disabled": busy,
    onClick: (event: MouseEvent) => busy || isSecondPress(event) || onAnswer(id),
    "data-seat-former": id,
  });
  return (
    <div className={styles.question} role="alertdialog" aria-label={copy.formerTitle}>
      <strong>{copy.formerTitle}</strong>
      <p>{copy.formerWhat}</p>
      <div className={styles.answers}>
        {/* biome-ignore lint/a11y/noAutofocus: a screen reader reads the question when the focus comes to it */}
        <button {...answer("none")} data-btn="solid" autoFocus>
          {copy.somebodyElse}
        </button>
        {former.map((seat) => (
          <button key={seat.id} {...answer(seat.id)} data-btn="back">
            <span>
              {joinParts([
                copy.samePerson(nameOf(seat)),
                copy[seat.role],
                copy.until(fmtDMY(seat.leftAt, zone)),
              ])}
            </span>
          </button>
        ))}
      </div>
    </div>
  );
}
