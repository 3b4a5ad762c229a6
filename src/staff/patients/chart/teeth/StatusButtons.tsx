// The three statuses of a tooth, each with its sign.
import type { CSSProperties } from "react";
import type { ToothRecord } from "../../../../data/records/chart.ts";
import { TOOTH_STATUSES } from "../../../../data/tables/chart-constants.ts";
import type { Marks } from "../../../../kit/marks.ts";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./StatusButtons.module.css";
import { StatusSign } from "./StatusSign.tsx";

type Status = ToothRecord["status"];

type StatusButtonsProps = {
  pressed: Status | undefined;
  busy: boolean;
  markOf: (status: Status) => Marks;
  onPress: (status: Status) => void;
};

export function StatusButtons({ pressed, busy, markOf, onPress }: StatusButtonsProps) {
  const { t } = useStaff();
  return (
    <div className={styles.statuses}>
      {TOOTH_STATUSES.map(({ id, label, color }) => (
        <button
          key={id}
          type="button"
          style={{ "--tooth": color } as CSSProperties}
          aria-pressed={pressed === id}
          aria-disabled={busy}
          // Not every browser moves the focus to a pressed button. Without this, such a press would leave the note first.
          onMouseDown={(event) => event.preventDefault()}
          onClick={(event) => {
            event.currentTarget.focus();
            if (!busy && !isSecondPress(event)) onPress(id);
          }}
          {...markOf(id)}
        >
          <StatusSign status={id} />
          {t[label]}
        </button>
      ))}
    </div>
  );
}
