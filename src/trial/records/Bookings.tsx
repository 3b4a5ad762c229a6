// The appointment book: requests that wait for an answer, one day's bookings, and a new one. All times are those of
// the clinic's clocks.
import { useState } from "react";
import type { NewReservation } from "../../data/api/clinic/bookings.ts";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import {
  approveRequestDurable,
  declineRequestDurable,
  markArrivedDurable,
} from "../../data/clinic-data/durable-writes.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey } from "../../data/records/session.ts";
import {
  DEFAULT_VISIT_MINUTES,
  dayOptions,
  durationOptions,
  fmtSlotDuration,
  hourOptions,
  SLOT_HORIZON_DAYS,
  slotISO,
} from "../../data/tables/booking-slots.ts";
import { localInputToISO, todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { fmtDMY, fmtTime } from "../../data/tables/dates.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import type { FormReference } from "../../workspace/form-reference.ts";
import { verdictOf } from "../../workspace/reads/use-read.ts";
import { Choice, Field, Form, useWrite } from "./Form.tsx";
import { useRecordsPage } from "./page-context.ts";
import { ReadState } from "./ReadState.tsx";
import styles from "./records.module.css";
import { useClinicRead } from "./use-read.ts";

/**
 * The satisfies check demands a text for each reservation status in both languages, so a status
 * added to the type fails to compile until it is named here. Booking looks the text up directly
 * with the status as key.
 */
const COPY = {
  en: {
    requests: "Waiting for an answer",
    noRequests: "No requests.",
    day: "Day",
    bookings: "Bookings of the day",
    none: "No bookings this day.",
    status: {
      requested: "Requested",
      booked: "Booked",
      arrived: "Arrived",
      completed: "Completed",
      canceled: "Canceled",
      no_show: "Did not come",
    },
    approve: "Approve",
    decline: "Decline",
    reason: "Reason",
    arrived: "Has arrived",
    undo: "Undo arrival",
    waiting: "Saved here. It is sent when the connection is back.",
    newBooking: "New booking",
    name: "Name",
    phone: "Phone",
    sex: "Sex",
    female: "Female",
    male: "Male",
    complaint: "Complaint",
    hour: "Hour",
    minute: "Minute",
    length: "Length",
    book: "Book",
  },
  ar: {
    requests: "بانتظار الرد",
    noRequests: "لا توجد طلبات.",
    day: "اليوم",
    bookings: "مواعيد اليوم المختار",
    none: "لا توجد مواعيد في هذا اليوم.",
    status: {
      requested: "طلب جديد",
      booked: "محجوز",
      arrived: "وصل",
      completed: "انتهى",
      canceled: "ملغى",
      no_show: "لم يحضر",
    },
    approve: "قبول",
    decline: "رفض",
    reason: "السبب",
    arrived: "وصل المريض",
    undo: "تراجع عن الوصول",
    waiting: "محفوظ هنا، ويُرسل عند عودة الاتصال.",
    newBooking: "موعد جديد",
    name: "الاسم",
    phone: "رقم الهاتف",
    sex: "الجنس",
    female: "أنثى",
    male: "ذكر",
    complaint: "الشكوى",
    hour: "الساعة",
    minute: "الدقيقة",
    length: "المدة",
    book: "حجز",
  },
} satisfies Record<string, { status: Record<Reservation["status"], string> } & Record<string, unknown>>;

/**
 * The minutes a booking can start at. NewBooking pads them for display only: 0 is shown as "00".
 */
const QUARTERS = [0, 15, 30, 45];

/** So many days, from the beginning of this one by the clinic's clocks. */
function windowFrom(day: DayKey, days: number, zone: string) {
  // A key with only a date is parsed as midnight UTC, so the day is counted with the UTC methods
  // too. With the local ones, a device west of Greenwich would start from the day before.
  const end = new Date(day);
  // Days beyond the month's end carry over: 2025-01-31 plus 1 sets day 32 of January, which
  // becomes 2025-02-01.
  end.setUTCDate(end.getUTCDate() + days);
  // Each edge is converted on its own from the clinic's wall clock, not by adding 24 hours, so a
  // day on which the clocks change keeps its true length. A conversion that gives null or
  // undefined becomes an empty string.
  const midnight = (key: string) => localInputToISO(`${key}T00:00`, zone) ?? "";
  return { from: midnight(day), to: midnight(end.toISOString().slice(0, 10)) };
}

/**
 * Makes two reads of the same kind with different windows: one from today to the slot horizon, for
 * the requests, and one for the chosen day alone. A request that falls on the chosen day therefore
 * stands in both lists. Each Booking changes records through its own write, after which the page
 * asks for its reads again.
 */
export function Bookings() {
  const { lang, zone } = useRecordsPage();
  const today = todayKeyInTz(zone);
  // Today is only the starting value. The date input gives an empty string when it is cleared, and
  // its handler ignores that, because windowFrom would throw a RangeError on a day that is no
  // date.
  const [day, setDay] = useState(today);
  const ahead = useClinicRead("listReservations", windowFrom(today, SLOT_HORIZON_DAYS, zone));
  const ofDay = useClinicRead("listReservations", windowFrom(day, 1, zone));
  // Stays undefined until the read has a value, so that "no requests" isn't said too early.
  // ReadState's empty text speaks for a read that found nothing; the extra paragraph below is for
  // a read that found bookings, none of which is a request.
  const requests = ahead.value?.filter(({ status }) => status === "requested");
  const t = COPY[lang];
  return (
    <div className={styles.columns}>
      <section className={styles.card}>
        <h2>{t.requests}</h2>
        <ReadState read={ahead} scope="records-requests" empty={t.noRequests} />
        {verdictOf(ahead).kind === "rows" && requests?.length === 0 && (
          <p className={styles.quiet}>{t.noRequests}</p>
        )}
        <BookingList title={t.requests} bookings={requests} />
      </section>
      <section className={styles.card}>
        <h2>{t.bookings}</h2>
        <div className={styles.field}>
          <label htmlFor="records-day">{t.day}</label>
          <input
            id="records-day"
            type="date"
            required
            value={day}
            onChange={({ target }) => target.value && setDay(target.value)}
          />
        </div>
        <ReadState read={ofDay} scope="records-bookings" empty={t.none} />
        <BookingList title={t.bookings} bookings={ofDay.value} />
      </section>
      <NewBooking />
    </div>
  );
}

/**
 * The default stands in for a read without a value yet, which leaves an empty list under its
 * title. The title also names the list for screen readers, as the visible heading is outside it.
 */
function BookingList({ title, bookings = [] }: { title: string; bookings?: Reservation[] }) {
  return (
    <ul className={styles.list} aria-label={title}>
      {bookings.map((booking) => (
        <Booking key={booking.id} booking={booking} />
      ))}
    </ul>
  );
}

/**
 * One booking with the actions its status allows: a requested one can be approved or declined, a
 * booked one marked as arrived, and an arrived one taken back. The other statuses offer no action.
 */
function Booking({ booking }: { booking: Reservation }) {
  const { lang, zone, inLanguage } = useRecordsPage();
  // Belongs to this row alone, so a write here leaves the other rows' buttons enabled. The decline
  // form inside the row has a useWrite of its own and shows its own failures.
  const { write, isBusy, problem } = useWrite();
  // Set when a decision was queued instead of answered. The note then replaces the buttons and the
  // decline form, so the same decision can't be made again from this row while it waits.
  const [isWaiting, setIsWaiting] = useState(false);
  const { id, status, slotStart, name, nameAr, chiefComplaint } = booking;
  const t = COPY[lang];

  // Takes a promise that is already running, so callers wrap the call in a function that runs on
  // the click. An answer counts as queued when it has the key, whatever its value. The null test
  // is needed because typeof null is "object" and the in operator throws on null. A rejection
  // passes through to write, which shows it.
  const decide = async (decision: Promise<unknown>) => {
    const answer = await decision;
    setIsWaiting(typeof answer === "object" && answer !== null && "queued" in answer);
  };
  // This call goes straight to the clinic data and not through decide, so it never shows the
  // waiting note. A refusal comes back as an answer with ok false, and has to be thrown, or write
  // would take it for a success. No answer at all counts as done.
  async function takeBack() {
    const answer = await getClinicData().markUnarrived(id);
    if (answer?.ok === false) throw new Error(answer.reason);
  }
  // Takes a function and not a promise, so nothing is sent while rendering. The result of write
  // can be ignored here, since it catches what run throws and shows it through problem.
  const button = (label: string, run: () => Promise<unknown>) => (
    <button type="button" data-btn="solid" disabled={isBusy} onClick={() => write(run)}>
      {label}
    </button>
  );
  return (
    <li>
      <p>
        <b {...AUTO_DIR}>{inLanguage(name, nameAr)}</b> · <bdi>{fmtDMY(slotStart, zone)}</bdi> ·{" "}
        <bdi>{fmtTime(lang, slotStart, zone)}</bdi>
      </p>
      <p className={styles.quiet}>
        {t.status[status]} {chiefComplaint && "·"} <bdi>{chiefComplaint}</bdi>
      </p>
      {isWaiting ? (
        <p role="status">{t.waiting}</p>
      ) : (
        <div className={styles.row}>
          {status === "requested" && button(t.approve, () => decide(approveRequestDurable(id)))}
          {status === "booked" && button(t.arrived, () => decide(markArrivedDurable(getClinicData(), id)))}
          {status === "arrived" && button(t.undo, takeBack)}
        </div>
      )}
      {status === "requested" && !isWaiting && (
        <details>
          <summary>{t.decline}</summary>
          <Form action={t.decline} send={({ reason = "" }) => decide(declineRequestDurable(id, reason))}>
            <Field label={t.reason} name="reason" />
          </Form>
        </details>
      )}
      {problem}
    </li>
  );
}

function NewBooking() {
  const { lang, isAr, zone } = useRecordsPage();
  const t = COPY[lang];
  // Turns the slot tables' objects into the pairs that Choice takes. Without "as const" each pair
  // would be typed as an array of mixed values, not as a value followed by a label.
  const pairs = (choices: { v: number; label: string }[]) =>
    choices.map(({ v, label }) => [v, label] as const);

  // Gets the form's fields as trimmed strings, also those picked from number options, so the day,
  // hour, minute and length are turned back into numbers: "15" becomes 15.
  function book(typed: Record<string, string>, reference: FormReference) {
    const { name = "", phone = "", sex, complaint = "", day, hour, minute, length } = typed;
    // Length is used twice, as a text in the page's language and as a number of minutes, and the
    // two must come from the same field. The sex is sent as female unless it is exactly "male". No
    // patient and no clinician is linked to the booking.
    const booking: NewReservation = {
      patientId: null,
      name,
      mobilePhone: phone,
      sex: sex === "male" ? "male" : "female",
      chiefComplaint: complaint,
      duration: fmtSlotDuration(Number(length), isAr),
      slotStart: slotISO(Number(day), Number(hour), Number(minute), zone),
      slotMinutes: Number(length),
      assignedClinicianId: null,
      shared: true,
      visitIntent: "new_patient",
    };
    // Returning the promise keeps the form busy until the save has settled, and lets a failure
    // reach the form, which then keeps what was typed.
    return reference.save(booking, getClinicData().addReservation);
  }
  return (
    <section className={styles.card}>
      <h2>{t.newBooking}</h2>
      <Form action={t.book} send={book}>
        <Field label={t.name} name="name" required />
        <Field label={t.phone} name="phone" type="tel" />
        <Choice
          label={t.sex}
          name="sex"
          options={[
            ["female", t.female],
            ["male", t.male],
          ]}
        />
        <Field label={t.complaint} name="complaint" />
        <Choice label={t.day} name="day" options={pairs(dayOptions(isAr, zone))} />
        <Choice label={t.hour} name="hour" options={pairs(hourOptions(isAr))} />
        <Choice
          label={t.minute}
          name="minute"
          options={QUARTERS.map((quarter) => [quarter, String(quarter).padStart(2, "0")])}
        />
        <Choice
          label={t.length}
          name="length"
          value={DEFAULT_VISIT_MINUTES}
          options={pairs(durationOptions(isAr))}
        />
      </Form>
    </section>
  );
}
