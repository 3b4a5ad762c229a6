// What can be opened from the head of the appointment book: a notice to patients, the day's prescriptions, the booking
// hours for those who may change them, and a new booking. On a phone the new booking is always under the thumb.
import { Icon } from "../../kit/Icon.tsx";
import { useViewer } from "../workspace/screens/use-viewer.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { useBoard } from "./board.ts";
import styles from "./HeadButtons.module.css";

const COPY = { en: { hours: "Availability" }, ar: { hours: "التوفر" } };

type HeadButtonsProps = {
  /** How many patients of the chosen day are here. */
  arrived: number;
};

export function HeadButtons({ arrived }: HeadButtonsProps) {
  const { lang, t } = useStaff();
  const { open } = useBoard();
  const { isSiteEditor } = useViewer();
  return (
    <div className={styles.buttons}>
      <button type="button" onClick={() => open({ what: "notice" })} data-role="notify-patient">
        <Icon name="bell" />
        {t.notifyPatient}
      </button>
      <button type="button" onClick={() => open({ what: "prescriptions" })} data-role="res-rx-door">
        <Icon name="prescription" />
        {t.rxDoor}
        {arrived > 0 && (
          <span className={styles.count} data-role="res-rx-count">
            {arrived}
          </span>
        )}
      </button>
      {isSiteEditor && (
        <button type="button" onClick={() => open({ what: "hours" })} data-role="res-availability">
          <Icon name="clock" />
          {COPY[lang].hours}
        </button>
      )}
      <button
        type="button"
        className={styles.add}
        data-btn="solid"
        onClick={() => open({ what: "sheet" })}
        data-role="res-quick-add"
      >
        + {t.quickAdd}
      </button>
    </div>
  );
}
