// A patient cancels a booking, or moves it to another free time.
import type { PatientPortalData } from "../../data/api/portal/portal-data.ts";
import type { PortalVisit, VisitChange } from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { RESERVATION_NULL_MINUTES } from "../../data/tables/booking-slots.ts";
import { dayKeyInTz } from "../../data/tables/clinic-days.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { takeOffAlertsOf } from "../../shell/notify/shown-alerts.ts";
import { PortalDialog } from "../dialogs/PortalDialog.tsx";
import { TwoButtons } from "../dialogs/TwoButtons.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppType } from "../look/style-tokens.ts";
import { BOOKING_DAY_OFFSETS, formatVisitTime } from "../portal-dates.ts";
import type { VisitRow } from "../visits/visit-rows.ts";
import { WhoseVisit } from "../visits/WhoseVisit.tsx";
import { dayOfSlot } from "./free-times.ts";
import { TimesChoice } from "./TimesChoice.tsx";
import { useFreeTimes } from "./use-free-times.ts";

/**
 * “Two weeks” in `onlySoon` states the length of `BOOKING_DAY_OFFSETS` in words, so the texts in
 * both languages must change with it.
 */
const COPY = {
  en: {
    tooLong: "This visit is too long to be moved in the app — please call the clinic.",
    onlySoon: "Only the next two weeks can be chosen here. For a later day, please call the clinic.",
  },
  ar: {
    tooLong: "هذه الزيارة طويلة ولا يمكن تغيير موعدها عبر التطبيق — يُرجى الاتصال بالعيادة.",
    onlySoon: "يمكنك هنا اختيار يوم خلال الأسبوعين القادمين فقط. ليوم أبعد يُرجى الاتصال بالعيادة.",
  },
};

/** `title` is in the portal's language. */
export type ManagedBooking = { id: Id; title: string } & Partial<
  Pick<PortalVisit, "slotMinutes" | "dateKey" | "time"> & Pick<VisitRow, "whose" | "note">
>;

/**
 * Without a reason, nobody can say why it failed. "unclear": nobody can say whether it did. "changed": the clinic, or
 * somebody of the family, has changed or canceled the visit meanwhile, and nothing was done.
 */
export type ManageOutcome =
  { ok: true } | { ok: false; reason?: "limit" | "slot_taken" | "unclear" | "changed" };
/**
 * What `manage` may answer. “rate_limited” ends here: `outcomeOf` turns it into a failure without
 * a reason before `onDone` hears of it.
 */
export type ManageAnswer = ManageOutcome | { ok: false; reason: "rate_limited" };

type PortalManageBookingDialogProps = {
  mode: VisitChange;
  item: ManagedBooking;
  isAr: boolean;
  t: PortalTexts;
  /** The clinic's. */
  timezone: string;
  getSlotsQ: PatientPortalData["getBookingSlotsQ"];
  /**
   * Takes the same arguments as `manageBooking` but may answer with any `ManageAnswer`, so a
   * caller can wrap the request and add outcomes such as “changed” or “unclear”.
   */
  manage: (...asked: Parameters<PatientPortalData["manageBooking"]>) => Promise<ManageAnswer>;
  onClose: () => void;
  /** Whoever opened the dialog closes it then. */
  onDone: (outcome: ManageOutcome) => void;
};

type ManageProps = Omit<PortalManageBookingDialogProps, "mode">;

/**
 * Picks the dialog for the mode and puts one shared step before the caller's `onDone`: after a
 * success, the alerts shown for this visit are taken off, as they may name a time that no longer
 * holds.
 */
export function PortalManageBookingDialog({ mode, ...props }: PortalManageBookingDialogProps) {
  const onDone = (outcome: ManageOutcome) => {
    // This isn't awaited and its failure is swallowed, so trouble with alerts can't delay or undo
    // the report of a change that the clinic has already made.
    if (outcome.ok) void takeOffAlertsOf(props.item.id).catch(() => {});
    props.onDone(outcome);
  };
  // Two components instead of branches in one: `useFreeTimes` is a hook and can't be called
  // conditionally, so this split is what keeps canceling from loading times.
  const Dialog = mode === "cancel" ? CancelDialog : MoveDialog;
  return <Dialog {...props} onDone={onDone} />;
}

function CancelDialog({ item, isAr, t, manage, onClose, onDone }: ManageProps) {
  const { busy, run } = useOneWrite();
  // `onDone` is called inside `run`, after the answer. Until then `busy` holds the dialog open and
  // a second press sends nothing more.
  const cancel = () => run(async () => onDone(outcomeOf(await manage("cancel", item.id))));
  return (
    <PortalDialog
      titleId="portal-dialog-title"
      title={t.manageCancelTitle}
      closeLabel={t.manageKeep}
      onClose={onClose}
      busy={busy}
      foot={
        <TwoButtons
          isGrave
          yes={busy ? t.manageBusy : t.manageCancelYes}
          no={t.manageKeep}
          busy={busy}
          onYes={cancel}
          onNo={onClose}
        />
      }
    >
      <WhichVisit item={item} isAr={isAr} />
      <p style={ppType.body}>{t.manageCancelBody}</p>
    </PortalDialog>
  );
}

/**
 * Joins three things: the free times from `useFreeTimes`, the choice made in `TimesChoice`, which
 * works on the same `times` object, and the request that `move` builds from that choice.
 */
function MoveDialog({ item, isAr, t, timezone, getSlotsQ, manage, onClose, onDone }: ManageProps) {
  const { busy, run } = useOneWrite();
  // Unlike a new booking's length, this one isn't rounded to quarters of an hour.
  const spanMinutes = Math.max(15, item.slotMinutes ?? RESERVATION_NULL_MINUTES);
  // `excludeId` names the visit being moved, so that the request for times can leave it out of
  // account.
  const times = useFreeTimes({ getSlotsQ, minutes: spanMinutes, excludeId: item.id, timezone });
  const { slotDays, slotNotice, selectedDay, chosenSlot } = times;
  const copy = COPY[isAr ? "ar" : "en"];
  // The day is the clinic's, not that of the patient's device, which may be in another time zone.
  // With 1 January as today and 14 offsets, days up to 14 January can be chosen, and a visit on
  // the 15th counts as later. Day keys such as “2026-01-15” sort as text in date order, so `>=` is
  // enough.
  const today = dayKeyInTz(clinicNow(), timezone);
  /** The patient may look for a day near the visit's own, which isn't among those that can be chosen. */
  const isLater = Boolean(item.dateKey && item.dateKey >= addDays(today, BOOKING_DAY_OFFSETS.length));

  const move = () => {
    // The confirm button is shown before a time is picked and is then marked with `aria-disabled`,
    // which by itself doesn't stop a press.
    if (!chosenSlot || !selectedDay) return;
    const { hour, minute } = chosenSlot;
    // The day is sent twice, as a date and as an offset from today. The offset is read at the
    // press, because it shrinks when midnight passes: 3 January is offset 2 on the 1st and offset
    // 1 on the 2nd.
    const slot = { dateKey: dayOfSlot(chosenSlot), dayOffset: selectedDay.offset, hour, minute };
    void run(async () => onDone(outcomeOf(await manage("reschedule", item.id, slot))));
  };
  // `yes` is falsy while the days are loading and whenever there is a notice, which leaves “keep”
  // as the one button. Once days are there, the confirm button appears, and `isReady` waits for a
  // chosen time. For the “span” notice the choice of times gives way to a text, since no day would
  // fit the visit.
  return (
    <PortalDialog
      titleId="portal-dialog-title"
      title={t.manageRescheduleTitle}
      closeLabel={t.manageKeep}
      onClose={onClose}
      busy={busy}
      foot={
        <TwoButtons
          yes={slotDays && !slotNotice && (busy ? t.manageBusy : t.manageRescheduleSave)}
          no={t.manageKeep}
          busy={busy}
          isReady={Boolean(chosenSlot)}
          onYes={move}
          onNo={onClose}
        />
      }
    >
      <WhichVisit item={item} isAr={isAr} />
      {slotNotice === "span" ? (
        <p>{copy.tooLong}</p>
      ) : (
        <>
          {isLater && <p style={ppType.small}>{copy.onlySoon}</p>}
          <TimesChoice {...{ isAr, t, times }} />
        </>
      )}
    </PortalDialog>
  );
}

/** Two visits may have the same title. */
function WhichVisit({ item, isAr }: Pick<ManageProps, "item" | "isAr">) {
  // Date and time are optional in `ManagedBooking`, and the line with them is shown only when both
  // are known. `WhoseVisit` gets the whole item.
  const { title, dateKey, time } = item;
  return (
    <div style={ppType.body}>
      <strong>
        <bdi>{title}</bdi>
      </strong>
      {dateKey && time && <p>{formatVisitTime({ dateKey, time }, isAr)}</p>}
      <WhoseVisit isAr={isAr} visit={item} />
    </div>
  );
}

/**
 * Narrows an answer to what `onDone` accepts. A success is rebuilt as a bare `{ ok: true }`, so
 * further fields of the answer aren't passed on.
 */
function outcomeOf(answer: ManageAnswer): ManageOutcome {
  if (answer.ok) return { ok: true };
  const { reason } = answer;
  // An answer without a reason gives `reason: undefined`, which readers of the outcome can treat
  // like the missing key of the rate-limited case.
  return reason === "rate_limited" ? { ok: false } : { ok: false, reason };
}
