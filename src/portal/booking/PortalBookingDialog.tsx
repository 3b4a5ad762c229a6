// A signed-in patient asks the clinic for an appointment.
import { useRef, useState } from "react";
import type { createPortalBooking, PortalBookingDraft } from "../../data/api/portal/booking.ts";
import type { PatientPortalData } from "../../data/api/portal/portal-data.ts";
import { LONGEST_BOOKING_NOTE } from "../../data/records/bookings.ts";
import type { PortalBooking } from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { newClientRef } from "../../data/requests/client-ref.ts";
import { bookingSlotMinutes } from "../../data/tables/booking-slots.ts";
import { Spinner } from "../../kit/Spinner.tsx";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { PortalDialog } from "../dialogs/PortalDialog.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppInput, ppLabel, ppType } from "../look/style-tokens.ts";
import { useUnsentText } from "../use-unsent-text.ts";
import { DentistChoice, ServiceChoice } from "./BookingChoices.tsx";
import { BookingConfirmation, DoneButton } from "./BookingConfirmation.tsx";
import { type EarlierCounts, earlierCounts } from "./counted-request.ts";
import { dayOfSlot } from "./free-times.ts";
import { LeaveQuestion } from "./LeaveQuestion.tsx";
import { type Missing, type SendError, SendFoot } from "./SendFoot.tsx";
import { TimesChoice } from "./TimesChoice.tsx";
import { useFreeTimes } from "./use-free-times.ts";
import { useOffer } from "./use-offer.ts";

const CLOSE = { en: "Close", ar: "إغلاق" };

/** What patients write on their own may name somebody in a way that nobody can recognise. The examples are recognised. */
const FOR_WHOM = {
  en: {
    before: "This visit is for",
    after: "If it is for somebody else, write who they are: “for my son Yusuf”.",
  },
  ar: {
    before: "هذه الزيارة باسم:",
    after: "إن كانت لشخص آخر فاكتب لمن هي، مثل: «لابني يوسف».",
  },
};

type PortalBookingDialogProps = {
  isAr: boolean;
  t: PortalTexts;
  brandName: string;
  /** In the portal's language. */
  patientName: string;
  /** The clinic's. */
  timezone: string;
  getServices: PatientPortalData["getServices"];
  getSlotsQ: PatientPortalData["getBookingSlotsQ"];
  create: typeof createPortalBooking;
  onClose: () => void;
  /** `news` is the title under which the patient read that it worked. */
  onDone: (news: string) => void;
  /**
   * Called after `onClose` when the clinic has a new booking, or may have one because an answer was lost: then with what
   * was sent.
   */
  onMaybeBooked: (unclear: PortalBookingDraft[]) => void;
};

export function PortalBookingDialog(props: PortalBookingDialogProps) {
  const { isAr, t, brandName, patientName, timezone, getSlotsQ, create } = props;
  const { onClose, onDone, onMaybeBooked } = props;
  const { services, team, readOffer, retry } = useOffer(props.getServices);
  const [serviceId, setServiceId] = useState<Id | null>(null);
  const [dentistId, setDentistId] = useState<Id | null>(null);
  const [note, setNote] = useState("");
  const [sendError, setSendError] = useState<SendError | null>(null);
  const [bookingResult, setBookingResult] = useState<(PortalBooking & { earlier: EarlierCounts }) | null>(
    null,
  );
  /** Requests that the clinic may have, although no answer said so. */
  const [unclear, setUnclear] = useState<PortalBookingDraft[]>([]);
  const [isLeaving, setLeaving] = useState(false);
  /** They have pressed “Send” while something was missing. */
  const [isEarly, setEarly] = useState(false);
  // However often the form is sent, it makes one booking.
  const [clientRef] = useState(newClientRef);
  const { busy: sending, run } = useOneWrite();
  const noteField = useRef<HTMLTextAreaElement>(null);

  const service = services?.list.find(({ id }) => id === serviceId);
  const dentists = team?.list.filter(({ bookable }) => bookable);
  const bookableMembers = dentists?.filter(
    ({ serviceIds }) => !service || !serviceIds || serviceIds.includes(service.id),
  );
  // The choice stays for when the patient returns to a service that this dentist offers.
  const teamId = bookableMembers?.find(({ id }) => id === dentistId)?.id ?? null;
  const minutes = bookingSlotMinutes(service?.mins);
  // What all dentists do needs no times of its own.
  const isForAll = teamId || (dentists && dentists.length === bookableMembers?.length);
  const special = isForAll ? undefined : service?.id;
  const times = useFreeTimes({ getSlotsQ, minutes, teamId, serviceId: special, timezone });
  const { chosenSlot } = times;
  const reason = note.trim();
  const forWhom = FOR_WHOM[isAr ? "ar" : "en"];
  const isUnsent = reason !== "" && !bookingResult;
  useUnsentText(isUnsent);
  const missing: Missing[] = [];
  if (!service) missing.push("service");
  if (!chosenSlot) missing.push(times.hasToChooseAgain ? "timeAgain" : "time");
  if (!reason) missing.push("reason");

  async function send() {
    setEarly(missing.length > 0);
    if (!service || !chosenSlot || !reason) return;
    setSendError(null);
    const when = { dateKey: dayOfSlot(chosenSlot), time: chosenSlot.time };
    const draft = { serviceId: service.id, teamId, ...when, note: reason, clientRef };
    const answer = await create(draft);
    if (answer.ok) {
      const { booking } = answer;
      setBookingResult({ ...booking, earlier: earlierCounts(booking, draft, unclear) });
      return;
    }
    const { reason: error = "network" } = answer;
    // No answer, or one of a server in trouble: the booking may have been made all the same.
    if (error === "network") {
      setUnclear([...unclear, draft]);
      times.noteUnclear(chosenSlot);
    }
    const isUnclear = error === "network" || (error === "offline" && unclear.length > 0);
    setSendError(isUnclear ? "unclear" : error);
    // If the clinic had an earlier request, it would have answered with that.
    if (!isUnclear) setUnclear([]);
    if (error === "slot_taken" || error === "past") times.noteTaken(chosenSlot);
    // The clinic has changed its services, dentists or hours since the patient opened the form.
    if (error === "refused") {
      readOffer();
      times.readAnew();
    }
  }

  function leave() {
    onClose();
    if (bookingResult) onMaybeBooked([]);
    else if (unclear.length > 0) onMaybeBooked(unclear);
  }

  const frame = {
    titleId: "portal-book-title",
    closeLabel: CLOSE[isAr ? "ar" : "en"],
    busy: sending,
    "data-portal-book-dialog": "",
  };
  if (bookingResult) {
    const news = bookingResult.status === "booked" ? t.w5BookedTitle : t.requestSent;
    return (
      <PortalDialog
        {...frame}
        title={news}
        onClose={leave}
        foot={<DoneButton isAr={isAr} onPress={() => onDone(news)} />}
      >
        <BookingConfirmation {...{ isAr, t, brandName }} booking={bookingResult} />
      </PortalDialog>
    );
  }
  const goOn = () => {
    setLeaving(false);
    noteField.current?.focus();
  };
  const foot = isLeaving ? (
    <LeaveQuestion isAr={isAr} isUnclear={unclear.length > 0} onStay={goOn} onLeave={leave} />
  ) : (
    <SendFoot
      {...{ isAr, t, sending }}
      canSend={missing.length === 0 && !sending}
      missing={missing.filter((what) => isEarly || what === "timeAgain")}
      error={sendError}
      onSend={() => run(send)}
    />
  );
  return (
    <PortalDialog
      {...frame}
      title={t.sBookPageTitle}
      onClose={() => (reason ? setLeaving(true) : leave())}
      foot={services && foot}
    >
      {services ? (
        <>
          <ServiceChoice
            {...{ isAr, t, services }}
            chosen={serviceId}
            onChoose={setServiceId}
            onRetry={retry}
          />
          {(bookableMembers?.length !== 0 || team?.isUnread) && (
            <DentistChoice
              {...{ isAr, t }}
              dentists={bookableMembers ?? null}
              isUnread={team?.isUnread}
              chosen={teamId}
              onChoose={setDentistId}
              onRetry={retry}
            />
          )}
          {/* As near to the days as the other headings are to their choices. */}
          <h3 style={{ ...ppType.eyebrow(isAr), marginBlockEnd: -10 }}>{t.pickTime}</h3>
          <TimesChoice {...{ isAr, t, times }} />
          <div>
            <label htmlFor="portal-book-note" style={ppLabel}>
              {t.notes}
            </label>
            {patientName && (
              <p id="portal-book-whose" style={{ ...ppType.small, marginBlockEnd: 6 }}>
                {forWhom.before} <bdi>{patientName}</bdi>. {forWhom.after}
              </p>
            )}
            <textarea
              ref={noteField}
              id="portal-book-note"
              dir={note ? "auto" : undefined}
              rows={2}
              maxLength={LONGEST_BOOKING_NOTE}
              placeholder={t.notesPh}
              aria-describedby="portal-book-whose portal-book-hint"
              style={ppInput({ display: "block", resize: "vertical" })}
              value={note}
              onChange={(event) => setNote(event.target.value)}
            />
            <p
              id="portal-book-hint"
              style={{ ...ppType.small, marginBlockStart: 6, color: "var(--site-ink-soft)" }}
            >
              {t.reasonHint}
            </p>
          </div>
        </>
      ) : (
        <Spinner isAr={isAr} size={30} />
      )}
    </PortalDialog>
  );
}
