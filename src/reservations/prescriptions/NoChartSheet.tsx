// A booking whose phone number matches no file: makes the patient's file from it.
import type { Id } from "../../data/records/session.ts";
import { Layer } from "../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../kit/layers/LayerFrame.tsx";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { PrescriptionTarget } from "../board.ts";
import { useBookingWrites } from "../use-booking-writes.ts";
import styles from "./NoChartSheet.module.css";

/** The dictionary's text is for patients who have arrived. */
const COPY = {
  en: {
    notArrived: "There is no patient file to print from yet. Create the file from this booking and link it.",
  },
  ar: { notArrived: "لا يوجد ملف مريض للطباعة منه بعد. أنشئ الملف من هذا الحجز واربطه." },
};

type NoChartSheetProps = {
  /**
   * Its name heads the sheet, its reservationId marks the button, and hasArrived picks between the
   * dictionary's hint and the one above.
   */
  target: PrescriptionTarget;
  onClose: () => void;
  /**
   * Called only once there is a patient. The sheet doesn't close itself then: what comes next is
   * up to the parent.
   */
  onLinked: (patient: { id: Id; fullName: string }) => void;
};

export function NoChartSheet({ target, onClose, onLinked }: NoChartSheetProps) {
  const { t, lang } = useStaff();
  const { linkChartFromBooking } = useBookingWrites();
  // One busy flag serves the whole sheet: it disables both buttons, changes the label of the first
  // and is handed to the layer, so nobody cancels halfway through making the file.
  const { busy, run } = useOneWrite();
  const link = () =>
    run(async () => {
      // Without a patient in the answer nothing more happens here. The sheet stays open, busy ends
      // with the run, and the button can be pressed again for another try.
      const patient = await linkChartFromBooking(target);
      if (patient) onLinked(patient);
    });
  return (
    <Layer kind="sheet" busy={busy} onClose={onClose} data-role="res-rx-nochart">
      <LayerFrame
        title={t.rxDoorNoChart}
        lede={<strong {...AUTO_DIR}>{target.name}</strong>}
        close={{ "aria-label": t.cancel }}
      >
        <p className={styles.hint}>{target.hasArrived ? t.rxDoorNoChartHint : COPY[lang].notArrived}</p>
        <div className={styles.buttons}>
          <button
            type="button"
            data-btn="solid"
            disabled={busy}
            onClick={() => void link()}
            data-role="res-rx-link-chart"
            data-res-id={target.reservationId}
          >
            {busy ? t.linkChartBusy : t.linkChartCta}
          </button>
          <button type="button" data-btn="back" disabled={busy} onClick={onClose}>
            {t.cancel}
          </button>
        </div>
      </LayerFrame>
    </Layer>
  );
}
