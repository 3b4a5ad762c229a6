// The dialogs over the home: to book, to cancel or move a visit, and to ask for the account's deletion.
import { createPortalBooking } from "../../data/api/portal/booking.ts";
import type { ClinicBrand } from "../../data/records/portal.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { useStore } from "../../kit/store.ts";
import type { ManageOutcome } from "../booking/PortalManageBookingDialog.tsx";
import { MAY_HAVE_ARRIVED } from "../look/unclear-copy.ts";
import { usePortal } from "../portal-context.ts";
import { clinicZone } from "../portal-dates.ts";
import type { ManageTarget } from "../visits/visit-rows.ts";
import type { HomeDataStore } from "./home-data.ts";
import { LatePart } from "./LatePart.tsx";
import { useAccountDeletion } from "./use-account-deletion.ts";
import { useUnclearBooking } from "./use-unclear-booking.ts";

const COPY = {
  en: {
    hasArrived: "Your booking request did reach the clinic. It is under your visits.",
    hasChanged:
      "This visit was changed or canceled meanwhile, so nothing was done. Please look at your visits first.",
    mayBeDone:
      "No answer came, so the clinic may have made this change. Your visits will show it once the clinic answers again.",
  },
  ar: {
    hasArrived: "وصل طلب حجزك إلى العيادة، وتجده ضمن زياراتك.",
    hasChanged: "تغيّر هذا الموعد أو أُلغي، لذلك لم يُنفَّذ طلبك. راجع زياراتك أولاً.",
    mayBeDone: "لم يصل رد من العيادة، وربما نفّذت طلبك. ستظهر النتيجة ضمن زياراتك عند وصول الرد.",
  },
};

/** At most one of them is open. */
export type OpenDialog = { manageTarget?: ManageTarget; bookingOpen?: boolean; deleteOpen?: boolean };

type HomeDialogsProps = {
  opened: OpenDialog;
  onClose: () => void;
  /** The code of the one that was to open can't be fetched. */
  onMissing: (isOldPage: boolean) => void;
  home: HomeDataStore;
  brand: ClinicBrand;
  showPortalToast: (text: string) => void;
  showNotDone: (text: string) => void;
};

/**
 * The home owns `opened`; this component only asks for changes through `onClose`. It turns the
 * result of each dialog into a toast and has the bookings read again where the result may have
 * altered them.
 */
export function HomeDialogs(props: HomeDialogsProps) {
  const { opened, onClose, onMissing, home, brand, showPortalToast, showNotDone } = props;
  const { manageTarget, bookingOpen, deleteOpen } = opened;
  const { db, isAr, lang, t } = usePortal();
  const timezone = clinicZone(brand);
  const shown = useStore(home.shown);
  // The visit as the latest read has it. If a refresh moves it from 10:00 to 11:00 while the
  // dialog is open, the dialog gets 11:00. If it is no longer among the upcoming ones, the date
  // and time from the moment of opening remain.
  const managed = shown?.upcoming.find(({ id }) => id === manageTarget?.item.id);
  const patient = shown?.patientLite;

  function onManageDone(outcome: ManageOutcome, mode: ManageTarget["mode"]): void {
    // Closing comes before the toast because HomeScreen's `onClose` also clears the toast. In the
    // other order the message would vanish at once.
    onClose();
    if (outcome.ok) showPortalToast(mode === "cancel" ? t.manageCanceledOk : t.manageRescheduledOk);
    else if (outcome.reason === "limit") showNotDone(t.bookLimit);
    else if (outcome.reason === "slot_taken") showNotDone(t.bkErrSlotTaken);
    else if (outcome.reason === "changed") showNotDone(COPY[lang].hasChanged);
    else if (outcome.reason === "unclear") showNotDone(COPY[lang].mayBeDone);
    else showNotDone(t.manageActionFail);
    // The bookings are read again after failures too: "changed", "slot_taken" and "unclear" all
    // mean that the list on the screen may be out of date.
    void home.refreshBookings();
  }

  const awaitBooking = useUnclearBooking(home, () => showPortalToast(COPY[lang].hasArrived));
  function onBookingDone(news: string): void {
    onClose();
    // This booking has its answer, so an empty list is handed over. `onMaybeBooked` below hands
    // over the ones that are still unclear.
    awaitBooking([]);
    showPortalToast(news);
    void home.refreshBookings();
  }

  // Only `onSent` closes the dialog. After a failure it stays open with the reason still in the
  // field, so the patient can try again without writing it anew. While a request is under way,
  // cancelling does nothing.
  const { deleteReason, setDeleteReason, deleteBusy, requestAccountDelete } = useAccountDeletion({
    onSent: () => {
      onClose();
      showPortalToast(t.ppDeleteAccountSent);
    },
    // An unclear failure must not be called a plain failure, because the request may have reached
    // the clinic.
    onFailed: (isUnclear) => showNotDone(isUnclear ? MAY_HAVE_ARRIVED[lang] : t.ppDeleteAccountFail),
  });

  return (
    <>
      {manageTarget && (
        <LatePart
          part="manage"
          {...{ onMissing, onClose, isAr, t, timezone }}
          mode={manageTarget.mode}
          item={{ ...manageTarget.item, ...(managed && { dateKey: managed.dateKey, time: managed.time }) }}
          getSlotsQ={db.getBookingSlotsQ}
          manage={home.manageVisit}
          onDone={(outcome) => onManageDone(outcome, manageTarget.mode)}
        />
      )}
      {bookingOpen && (
        <LatePart
          part="book"
          {...{ onMissing, onClose, isAr, t, timezone }}
          brandName={inLanguage(brand.nameEn, brand.nameAr, isAr)}
          patientName={inLanguage(patient?.displayNameEn, patient?.displayNameAr, isAr)}
          getServices={db.getServices}
          getSlotsQ={db.getBookingSlotsQ}
          create={createPortalBooking}
          onDone={onBookingDone}
          onMaybeBooked={(unclear) => {
            // No toast and no closing here, as the outcome isn't known yet. The patient is told
            // through the callback given to `useUnclearBooking` that the request did arrive.
            awaitBooking(unclear);
            void home.refreshBookings();
          }}
        />
      )}
      {deleteOpen && (
        <LatePart
          part="delete"
          {...{ onMissing, t }}
          busy={deleteBusy}
          reason={deleteReason}
          onReasonChange={setDeleteReason}
          onCancel={() => !deleteBusy && onClose()}
          onConfirm={() => void requestAccountDelete()}
        />
      )}
    </>
  );
}
