// What staff do with a booking that has a time. Each change shows at once, and people are told what became of it.
import { markArrivedDurable } from "../../data/clinic-data/durable-writes.ts";
import { isSame } from "../../data/is-same.ts";
import { getSyncSnapshot } from "../../data/offline/sync-status.ts";
import { type ArrivalResult, LONGEST_REASON, type Reservation } from "../../data/records/bookings.ts";
import type { Id, Iso } from "../../data/records/session.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { ofSession } from "../../data/requests/of-session.ts";
import { statusOf } from "../../data/requests/request-errors.ts";
import { whereCancelIsRead } from "../../data/tables/cancel-news.ts";
import { dayKeyInTz } from "../../data/tables/clinic-days.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { withNewName } from "../../data/tables/name-on-file.ts";
import { parsePhone } from "../../data/tables/phones.ts";
import { isArrivedStatus } from "../../data/tables/reservation-status.ts";
import type { Lang } from "../../shell/boot/language.ts";
import { dayKeyOf } from "../staff-kit/board/days.ts";
import { OUT_OF_FILE } from "../staff-kit/booking-file/use-found-file.ts";
import { useTellLeft } from "../staff-kit/booking-file/use-tell-left.ts";
import { newClashes, useTellBooked } from "../staff-kit/slot-grid/use-tell-booked.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { UNDO } from "../workspace/undo.ts";
import { useBoard } from "./board.ts";
import { isRequest, isUnreviewed, reviewedNow } from "./book-lists.ts";
import { useTellVisitStays } from "./use-tell-visit-stays.ts";

export const CANCELED = { en: "Booking canceled", ar: "أُلغي الحجز" };

const COPY = {
  en: {
    arrivedHere:
      "Arrival recorded on this device — it will sync when the connection returns and the app is open",
    arrived: (name: string) => `${name} arrived → on dashboard`,
    cameThatDay: (name: string) => `${name} arrived → on the list of that day`,
    arrivedWithoutFile: (name: string) =>
      `Arrival recorded — choose the patient’s file on the row of ${name}`,
    arrivedForWhom: (name: string) => `Arrival recorded — say on the row of ${name} who the booking is for`,
    notYet: "Arrival not recorded — the last change to this booking wasn’t saved",
    noShow: "Marked no-show",
    expectedAgain: "No-show taken back",
    scam: " · scam alert raised",
    cancelBlocked: "Cannot cancel — this visit already has recorded data",
    moveBlocked: "Cannot move to another day — this visit already has recorded data",
    moved: "Booking moved",
    referred: "Referred",
    reassigned: "Booking reassigned",
    updated: "Details updated",
    wrongPhone: "Invalid phone — 07xxxxxxxxx, or an international number with its country code",
    incomplete: "Name and phone are required",
    blockedBy: {
      payments: "payments",
      mx_items: "procedures",
      rx: "a prescription",
      invoice_no: "an issued invoice",
      visit_closed: "a closed visit",
      clinical_notes: "clinical notes",
    },
  },
  ar: {
    arrivedHere: "سُجّل الوصول على هذا الجهاز — سيُرسَل عند عودة الاتصال والتطبيق مفتوح",
    arrived: (name: string) => `وصل ${name} — أُضيف للوحة`,
    cameThatDay: (name: string) => `سُجّل حضور ${name} في يوم الموعد`,
    arrivedWithoutFile: (name: string) => `سُجّل الوصول — اختر ملف المريض تحت اسم «${name}»`,
    arrivedForWhom: (name: string) => `سُجّل الوصول — حدّد تحت اسم «${name}» لمن هذا الحجز`,
    notYet: "لم يُسجَّل الوصول — لم يُحفظ آخر تعديل على هذا الحجز",
    noShow: "تم تسجيل التغيّب",
    expectedAgain: "أُلغي تسجيل عدم الحضور",
    scam: " · تم تفعيل تنبيه الاحتيال",
    cancelBlocked: "لا يمكن الإلغاء — في هذه الزيارة بيانات مسجّلة",
    moveBlocked: "لا يمكن النقل إلى يوم آخر — في هذه الزيارة بيانات مسجّلة",
    moved: "تم تغيير الموعد",
    referred: "تم تغيير الطبيب",
    reassigned: "تم تغيير الطبيب",
    updated: "تم تحديث البيانات",
    wrongPhone: "رقم هاتف غير صالح — 07xxxxxxxxx أو رقم دولي مع رمز الدولة",
    incomplete: "الاسم والهاتف مطلوبان",
    blockedBy: {
      payments: "دفعات",
      mx_items: "علاجات",
      rx: "وصفة",
      invoice_no: "فاتورة صادرة",
      visit_closed: "زيارة مغلقة",
      clinical_notes: "ملاحظات سريرية",
    },
  },
} satisfies Record<Lang, { blockedBy: Record<string, string> } & Record<string, unknown>>;

/** As the platform stores the reason of a cancellation. */
export const cleanReason = (typed: string): string => typed.trim().slice(0, LONGEST_REASON);

/** What the clinic has saved, but not the status: the clinic doesn't know of an arrival that waits on this device. */
async function detailsOf(answer: Promise<Reservation>): Promise<Partial<Reservation>> {
  const { status, ...details } = await answer;
  return details;
}

/**
 * Changes on their way to the clinic for which an arrival has to wait, and whether each was saved: a new name or phone may
 * lead to another file, patients who were missed must be expected again first, and an earlier arrival may be taken back.
 */
const underWay = ofSession(() => new Map<Id, Promise<boolean>>());

function letArrivalWait(id: Id, saving: Promise<boolean>): Promise<boolean> {
  const own = underWay();
  own.set(id, saving);
  void saving.finally(() => own.get(id) === saving && own.delete(id));
  return saving;
}

/** Whether one of these changes is still on its way, also from a page of the app that was left since. */
export const isBeingChanged = (id: Id): boolean => underWay().has(id);

/** False when the last of these changes wasn't saved. */
export const isSavedByNow = async (id: Id): Promise<boolean> => (await underWay().get(id)) !== false;

/** `perhapsOf` stays until the clinic has the answer, and with it the form in which that was typed. */
const NO_FILE = {
  patientId: null,
  fileName: null,
  fileNameAr: null,
  foundFileAge: null,
  foundFileSince: null,
};

type Clinician = Pick<Reservation, "assignedClinicianId" | "shared">;

export function useBookingWrites() {
  const { db, lang, isAr, t, showToast, showFailure, closeToastAbout, refreshNotifications } = useStaff();
  const { zone, write, relist, reveal } = useBoard();
  const tellBooked = useTellBooked();
  const tellLeft = useTellLeft();
  const tellVisitStays = useTellVisitStays();
  const copy = COPY[lang];

  /** Adds what stands in the way: "… (payments)". */
  const blocked = (text: string, by: string | undefined): string =>
    by ? `${text} (${copy.blockedBy[by as keyof typeof copy.blockedBy] ?? by})` : text;

  /** The text and what the visit holds, if that is why the clinic has refused. */
  function ifVisitHolds(error: unknown, text: string): string | null {
    const { reason, blockedBy } = ((error as Error | undefined)?.cause ?? {}) as Record<string, string>;
    return reason === "visit_has_data" ? blocked(text, blockedBy) : null;
  }

  /**
   * Answers whether that was all: otherwise it wasn't saved, or staff have to choose the file. A booking of another day needs
   * `ofOtherDay`, see `markArrivedDurable`.
   */
  async function recordArrival(
    id: Id,
    ofOtherDay?: Parameters<typeof markArrivedDurable>[2],
  ): Promise<boolean> {
    let arrival: ArrivalResult | null = null;
    let isTooEarly = false;
    const send = async (): Promise<Partial<Reservation> | null> => {
      isTooEarly = !(await isSavedByNow(id));
      if (isTooEarly) return null;
      arrival = await markArrivedDurable(db, id, ofOtherDay);
      if (!arrival?.queued) return arrival?.reservation ?? null;
      // Without a network the rest comes from one of the device's copies, which may be older than the row.
      const { status, slotStart, dayKey } = arrival.reservation;
      return ofOtherDay && slotStart ? { status, slotStart, dayKey } : { status };
    };
    const why = () => (isTooEarly ? copy.notYet : null);
    if (!(await write(id, { status: "arrived" }, send, why))) return false;
    // Null when a colleague was faster: the row shows it.
    const { queued, patient, reservation } = (arrival as ArrivalResult | null) ?? {};
    if (queued) showToast(copy.arrivedHere);
    else if (patient) {
      const words = ofOtherDay?.cameAt ? copy.cameThatDay : copy.arrived;
      showToast(words(inLanguage(patient.fullName, patient.fullNameAr, isAr)));
    } else if (reservation) {
      // Whoever marks one arrival after another has gone on to other rows by now.
      const name = inLanguage(reservation.name, reservation.nameAr, isAr);
      showToast((reservation.perhapsOf ? copy.arrivedForWhom : copy.arrivedWithoutFile)(name));
      // Its row has gone to today's list.
      if (ofOtherDay) reveal(id, dayKeyOf(reservation, zone));
    }
    // Without a network too, it now has another time.
    if (ofOtherDay) void relist();
    else void refreshNotifications();
    return Boolean(queued || patient);
  }

  /** Needs a network and never waits on this device. Answers whether it was saved. */
  async function revertArrival(id: Id): Promise<boolean> {
    if (!navigator.onLine) {
      showFailure(t.resUnarriveOffline);
      return false;
    }
    let refusal: string | null = null;
    const send = async (): Promise<Partial<Reservation> | null> => {
      const answer = await db.markUnarrived(id);
      if (answer?.ok) {
        // An arrival that still waits on this device would reach the clinic after this.
        const isAhead = answer.noop && getSyncSnapshot().queued > 0;
        if (!isAhead) return { status: answer.status as Reservation["status"] };
        refusal = t.resUnarriveOffline;
      } else if (answer) {
        const hasData = answer.reason === "visit_has_data";
        refusal = hasData ? blocked(t.resUnarriveBlocked, answer.blockedBy) : t.resUnarriveRefused;
      }
      return null;
    };
    const saving = write(id, { status: "booked" }, send, () => refusal);
    // Whoever presses "Arrived" again wants that to be the last word, whatever has become of this.
    void letArrivalWait(
      id,
      saving.then(() => true),
    );
    const isSaved = await saving;
    if (!isSaved) return false;
    closeToastAbout(id);
    showToast(t.resUnarriveDone);
    // The clinic may have taken the link to the patient's file back too.
    void relist();
    return true;
  }

  async function markNoShow(id: Id): Promise<boolean> {
    let isSuspicious = false;
    const isSaved = await write(id, { status: "no_show" }, async () => {
      const { ok, scamFlagged = false } = await db.markNoShow(id);
      isSuspicious = scamFlagged;
      return ok ? {} : null;
    });
    const takeBack = { label: UNDO[lang], run: () => void expectAgain(id) };
    if (isSaved) showToast(copy.noShow + (isSuspicious ? copy.scam : ""), takeBack);
    return isSaved;
  }

  async function expectAgain(id: Id): Promise<void> {
    const patch = { status: "booked" } as const;
    let expected: Reservation | null = null;
    const saving = write(id, patch, async () => {
      expected = await db.updateReservation(id, patch);
      return expected;
    });
    const isSaved = await letArrivalWait(id, saving);
    // Somebody else may have got the time meanwhile.
    if (expected) tellBooked(copy.expectedAgain, expected);
    else if (isSaved) showToast(copy.expectedAgain);
  }

  async function cancelBooking(booking: Reservation, typedReason: string): Promise<boolean> {
    const canceledReason = cleanReason(typedReason);
    /** As the form has said. */
    const reasonIsForPatient = whereCancelIsRead(booking, zone, clinicNow()) !== null;
    const patch = { status: "canceled", ...(canceledReason && { canceledReason }) } as const;
    const why = (error: unknown) => ifVisitHolds(error, copy.cancelBlocked);
    const send = () =>
      db.updateReservation(booking.id, { ...patch, ...(canceledReason && { reasonIsForPatient }) });
    const isSaved = await write(booking.id, patch, send, why);
    if (!isSaved) return false;
    closeToastAbout(booking.id);
    showToast(canceledReason ? t.resCancelReasonSaved : CANCELED[lang]);
    return true;
  }

  /**
   * Gives the booking another time or dentist, and tells people who else has that time, apart from those in `known`, of whom
   * they have been warned.
   */
  async function place(
    booking: Reservation,
    patch: Partial<Reservation>,
    send: () => Promise<Reservation>,
    { done, taken, known }: { done: string; taken: string; known?: Reservation[] },
  ): Promise<boolean> {
    // Not known when only the answer was lost. The book is read again then, and its rows tell.
    let answer: Partial<Reservation> | undefined;
    const why = (error: unknown) =>
      ifVisitHolds(error, copy.moveBlocked) ?? (statusOf(error) === 409 ? taken : null);
    const answered = async () => {
      answer = await detailsOf(send());
      const { visitStaysWith: _, clashes, ...details } = answer;
      return { ...details, clashes };
    };
    const isSaved = await write(booking.id, patch, answered, why);
    if (!isSaved) return false;
    const isReferred = patch.assignedClinicianId !== undefined;
    // When only the answer was lost, the same change again changes nothing, and tells whose the visit is.
    if (isReferred && !answer) await answered().catch(() => {});
    const placed = { ...booking, ...patch, clashes: undefined, ...answer };
    // What was said of the visit before doesn't hold any more.
    if (isReferred || !isArrivedStatus(placed.status)) closeToastAbout(booking.id);
    const staysBehind = isReferred && placed.visitStaysWith;
    if (staysBehind) tellVisitStays(placed);
    // That waits, and comes back after the message about those who have this time.
    if (!staysBehind || newClashes(placed, known).length > 0) tellBooked(done, placed, known);
    return true;
  }

  // Bookings from the web site that nobody has looked at yet have routes of their own for the next three. They count as
  // reviewed then, and the clinic refuses a time or a dentist that is taken.

  async function moveBooking(booking: Reservation, slotStart: Iso, known?: Reservation[]): Promise<boolean> {
    const isReview = isUnreviewed(booking);
    const dayKey = dayKeyInTz(slotStart, zone);
    const isSentHome = booking.status === "arrived" && dayKey > dayKeyOf(booking, zone);
    // Missed patients who get another time are expected again too.
    const isExpected = isSentHome || booking.status === "no_show";
    const patch = {
      ...{ slotStart, dayKey, ...(isReview && reviewedNow()) },
      ...(isExpected && { status: "booked" as const }),
    };
    const send = isReview ? db.rescheduleBooking : db.updateReservation;
    const words = { done: copy.moved, taken: t.resSlotTakenTime, known };
    const saving = place(booking, patch, () => send(booking.id, { slotStart }), words);
    return isExpected ? letArrivalWait(booking.id, saving) : saving;
  }

  async function referBooking(booking: Reservation, to: Clinician, known?: Reservation[]): Promise<boolean> {
    const isReview = isUnreviewed(booking);
    const clinician = { assignedClinicianId: to.shared ? null : to.assignedClinicianId, shared: to.shared };
    const send = isReview ? db.reassignBooking : db.updateReservation;
    const patch = { ...clinician, ...(isReview && reviewedNow()) };
    const words = { done: isReview ? copy.reassigned : copy.referred, taken: t.resSlotTakenClinician, known };
    return place(booking, patch, () => send(booking.id, clinician), words);
  }

  /**
   * Takes only what was typed: the rest may have been corrected by a colleague meanwhile. `isSamePatient` is the answer to
   * `SamePatientQuestion`, where that was asked. `putBack` is for whoever let go of the file by one press, perhaps by mistake.
   */
  async function editBookingContact(
    booking: Reservation,
    typed: { name?: string; phone?: string },
    isSamePatient?: boolean,
    putBack?: () => void,
  ): Promise<boolean> {
    const name = typed.name?.trim();
    const phone = typed.phone === undefined ? undefined : parsePhone(typed.phone);
    const isBlank = name === "" || (phone?.ok === false && phone.reason === "empty");
    if (isBlank || phone?.ok === false) {
      showFailure(isBlank ? copy.incomplete : copy.wrongPhone);
      return false;
    }
    const contact = { ...(name && { name }), ...(phone && { mobilePhone: phone.canonical }) };
    if (Object.keys(contact).length === 0) return true;
    const isRenamed = name !== undefined && name !== booking.name;
    const isSomebodyElse = name !== undefined && isSamePatient === false;
    // As the clinic does. The other form of the name, and the file, were those of whom the booking was for.
    const patch = {
      ...contact,
      ...(isRenamed && withNewName(booking, name)),
      ...(isSomebodyElse && NO_FILE),
    };
    /** Something was written in the visit before. */
    let staysIn: Id | null | undefined;
    const send = async () => {
      const edit = isUnreviewed(booking) || isRequest(booking) ? db.editBookingContact : db.updateReservation;
      const { status, visitStaysIn, ...details } = await edit(booking.id, {
        ...contact,
        isSamePatient,
        // The clinic also corrects the patient's file, but not where a colleague has just done so.
        ...(isRenamed &&
          booking.patientId &&
          !isSomebodyElse && { seen: { name: [booking.name, booking.nameAr] } }),
      }).catch(async (error) => {
        // Perhaps only the answer was lost. Which file the booking has now, nobody but the clinic knows.
        const present = await db.getReservation(booking.id).catch(() => null);
        const isSaved = present && isSame(present, { ...present, ...contact });
        // The other person may have the same name.
        const isHeld = present?.perhapsOf || (present?.patientId && present.patientId === booking.patientId);
        if (!isSaved || (isSomebodyElse && isHeld)) throw error;
        return present;
      });
      staysIn = visitStaysIn;
      return details;
    };
    const saving = write(booking.id, patch, send);
    const mayLeadElsewhere = isSomebodyElse || !booking.patientId;
    const isSaved = await (mayLeadElsewhere ? letArrivalWait(booking.id, saving) : saving);
    if (isSaved && staysIn) tellLeft(copy.updated, booking, staysIn);
    else if (isSaved && putBack) showToast(OUT_OF_FILE[lang], { label: UNDO[lang], run: putBack });
    else if (isSaved) showToast(copy.updated);
    return isSaved;
  }

  return {
    ...{ recordArrival, revertArrival, markNoShow, expectAgain, cancelBooking, moveBooking, referBooking },
    editBookingContact,
  };
}
