// Asks before an arrival is taken back.
import type { Reservation } from "../../data/records/bookings.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { Layer } from "../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../kit/layers/LayerFrame.tsx";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBookingWrites } from "../use-booking-writes.ts";
import styles from "./RevertArrivalDialog.module.css";

type RevertArrivalDialogProps = { booking: Reservation; onClose: () => void };

export function RevertArrivalDialog({ booking, onClose }: RevertArrivalDialogProps) {
  const { isAr, t } = useStaff();
  const { revertArrival } = useBookingWrites();
  const { busy, run } = useOneWrite();
  const revert = () =>
    run(async () => {
      await revertArrival(booking.id);
      onClose();
    });
  const foot = (
    <>
      <button type="button" data-btn="back" disabled={busy} onClick={onClose} data-res-unarrive-no="">
        {t.resUnarriveNo}
      </button>
      <button type="button" data-btn="danger" aria-disabled={busy} onClick={revert} data-res-unarrive-yes="">
        {t.resUnarriveYes}
      </button>
    </>
  );
  return (
    <Layer
      kind="dialog"
      onClose={onClose}
      busy={busy}
      aria-labelledby="res-unarrive-title"
      aria-describedby="res-unarrive-text"
      data-role="res-unarrive-confirm"
    >
      <LayerFrame
        title={t.resUnarriveTitle}
        lede={<bdi>{inLanguage(booking.name, booking.nameAr, isAr)}</bdi>}
        close={{ "aria-label": t.cancel, "data-first-focus": "" }}
        foot={foot}
      >
        <div id="res-unarrive-text" className={styles.text}>
          <p>{t.resUnarriveBody}</p>
          <p>{t.resUnarriveNote}</p>
        </div>
      </LayerFrame>
    </Layer>
  );
}
