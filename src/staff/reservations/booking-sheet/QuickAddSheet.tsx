// Books one visit: for whom, how long, when and with which dentist. Closed by a slip, it shows again what was typed.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { BookBar } from "./BookBar.tsx";
import { PatientFields } from "./PatientFields.tsx";
import type { QuickAddPrefill } from "./prefill.ts";
import styles from "./QuickAddSheet.module.css";
import { RebookBanner } from "./RebookBanner.tsx";
import { useQuickAdd } from "./use-quick-add.ts";
import { VisitFields } from "./VisitFields.tsx";

const COPY = {
  en: { left: "You hadn’t finished this booking.", anew: "Start over" },
  ar: { left: "لديك حجز لم تكمله.", anew: "البدء من جديد" },
};

export type QuickAddSheetProps = {
  prefill?: QuickAddPrefill;
  /** On which the booking begins, if it can be booked. */
  day: DayKey;
  onClose: () => void;
  /** The clinic has the booking. `isAwaited`: the sheet hasn't been closed meanwhile. */
  onBooked: (booking: Reservation, isAwaited: boolean) => void;
};

export function QuickAddSheet(props: QuickAddSheetProps) {
  // Each missed visit has a draft of its own, and so has the empty sheet.
  const { rebookedFromId, patientId } = props.prefill ?? {};
  const name = `quick add:${rebookedFromId ?? patientId ?? ""}`;
  return (
    <DraftKeeper key={name} name={name} placeOf={() => 0}>
      <Sheet {...props} />
    </DraftKeeper>
  );
}

function Sheet({ prefill, day, onClose, onBooked }: QuickAddSheetProps) {
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  const quickAdd = useQuickAdd(prefill, day, onBooked, onClose);
  const { busy, frame, close } = quickAdd;
  const isRebooking = Boolean(prefill?.rebookedFromId);
  return (
    <Layer
      kind="dialog"
      onClose={close}
      busy={busy}
      data-role="quick-add-sheet"
      data-rebook={isRebooking ? "1" : undefined}
    >
      <LayerFrame
        ref={frame}
        title={isRebooking ? t.rbTitle : t.newBooking}
        close={{ "aria-label": t.cancel, disabled: false }}
        foot={<BookBar quickAdd={quickAdd} label={isRebooking ? t.rbConfirm : t.book} />}
      >
        <div className={styles.form}>
          {(quickAdd.wasLeft || quickAdd.isUnclear) && (
            <p className={styles.left} data-role="quick-left">
              {copy.left}
              <button type="button" data-btn="back" disabled={busy} onClick={quickAdd.beginAnew}>
                {copy.anew}
              </button>
            </p>
          )}
          {/* What somebody typed on now would not be in the booking. */}
          <div className={styles.form} inert={busy || quickAdd.isUnclear}>
            {prefill?.rebookedFromId && <RebookBanner prefill={prefill} />}
            <PatientFields quickAdd={quickAdd} />
            <VisitFields quickAdd={quickAdd} serviceId={prefill?.serviceId} />
            <p className={styles.hint}>{t.arrivedHint}</p>
          </div>
        </div>
      </LayerFrame>
    </Layer>
  );
}
