// Leads from the schedule to the booking hours behind it, for those who may change them.

import { useState } from "react";
import { Icon } from "../../../../kit/Icon.tsx";
import { AvailabilityDialog } from "../../../staff-kit/booking-hours/AvailabilityDialog.tsx";
import { useViewer } from "../../../workspace/screens/use-viewer.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./HoursDoor.module.css";

const COPY = {
  ar: {
    label: "الأوقات — تعديل أوقات الحجز",
    closed: "تعديل أوقات الحجز متاح لصاحب العيادة أو مسؤول المحتوى.",
  },
  en: {
    label: "Hours — edit booking times",
    closed: "Editing booking hours is for the clinic owner or a content admin.",
  },
};

/**
 * Those who aren't site editors see the button too, but disabled, with a `title` that says who may
 * use it; the `aria-label` is the same for both. The dialog needs `isSiteEditor` as well as
 * `isOpen`, so it goes away if the viewer loses that right while it is open.
 */
export function HoursDoor({ onNewHours }: { onNewHours: () => void }) {
  const { lang } = useStaff();
  const { isSiteEditor } = useViewer();
  const [isOpen, setOpen] = useState(false);
  const copy = COPY[lang];
  return (
    <>
      <button
        type="button"
        className={styles.door}
        data-testid="ap-hours-door"
        aria-haspopup="dialog"
        aria-label={copy.label}
        title={isSiteEditor ? copy.label : copy.closed}
        disabled={!isSiteEditor}
        onClick={() => setOpen(true)}
      >
        <Icon name="clock" />
      </button>
      {isOpen && isSiteEditor && (
        <AvailabilityDialog
          onClose={() => {
            // Each close calls `onNewHours`, whether or not something was saved, so the caller
            // reads the times again then as well as after a save.
            setOpen(false);
            onNewHours();
          }}
          onSaved={onNewHours}
        />
      )}
    </>
  );
}
