// One person's day: their appointments, and the rooms and devices that name them.

import { useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { bookingReason } from "../../../data/tables/booking-reason.ts";
import { spanOfDays } from "../../../data/tables/clinic-days.ts";
import { addDays } from "../../../data/tables/day-keys.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { OtherFile } from "../../staff-kit/board/OtherFile.tsx";
import { PatientWords } from "../../staff-kit/board/PatientWords.tsx";
import { ChoiceField } from "../../staff-kit/slot-grid/ChoiceField.tsx";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { useClinicRead, verdictOf } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useKeptDay } from "../../workspace/use-chosen-day.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { DayBar } from "../DayBar.tsx";
import { DayRow } from "../DayRow.tsx";
import { DayEmpty, DayFailure, DayLoading } from "../DayState.tsx";
import { type ClinicNames, useClinicNames } from "../use-clinic-names.ts";
import { usePatientNames } from "../use-patient-names.ts";
import styles from "./MyScheduleFacet.module.css";
import { type DayItem, dayOf } from "./my-day.ts";

/**
 * Both records are keyed by the entry kinds plus "booking", which is no schedule entry. The short
 * words in kinds are for the chips, those in what for titles.
 */
const COPY = {
  en: {
    person: "Person",
    me: "(me)",
    empty: "Nothing on this day.",
    kinds: { room: "Room", assistant: "Assist", equipment: "Device", booking: "Booking" },
    /** What the row says when nothing else is known. */
    what: {
      room: "Room",
      assistant: "Assisting",
      equipment: "Device or material",
      booking: "Appointment",
    },
  },
  ar: {
    person: "الشخص",
    me: "(أنا)",
    empty: "لا يوجد شيء في هذا اليوم.",
    kinds: { room: "غرفة", assistant: "مساعدة", equipment: "جهاز/مادة", booking: "حجز" },
    what: { room: "غرفة", assistant: "مساعدة", equipment: "جهاز أو مادة", booking: "موعد" },
  },
};

/**
 * Reads the schedule entries and the reservations of the chosen day separately, lets dayOf pick
 * and merge what belongs to one person, and shows the result as one list. The reads don't depend
 * on the person, so picking somebody else only filters the same answers again.
 */
export function MyScheduleFacet({ canPickPerson }: { canPickPerson: boolean }) {
  const { lang, isAr, session } = useStaff();
  const copy = COPY[lang];
  const zone = useClinicZone();
  const { day, chooseDay } = useKeptDay("mine");
  const [picked, pick] = useState<Id | null>(null);
  // As long as nobody is picked, this is the signed-in clinician. Without canPickPerson there is
  // no field to change it, so it stays that way.
  const person = picked ?? session.clinician.id;

  const schedule = useClinicRead("listScheduleEntries", day);
  // Reservations are asked for by a span of time, from this day to the next in the clinic's zone,
  // since the device may be in another zone.
  const bookings = useClinicRead("listReservations", spanOfDays(day, addDays(day, 1), zone));
  // A read without a value counts as an empty list here, so items can hold one half of the day
  // only. An empty result therefore doesn't prove an empty day.
  const items = dayOf(person, schedule.value?.entries ?? [], bookings.value ?? []);
  const names = useClinicNames();
  // Only schedule entries need their patients looked up. Appointments carry the patient's name
  // themselves, and for them the empty array makes flatMap add nothing.
  const patients = usePatientNames(items.flatMap(({ entry }) => entry ?? []));

  const verdict = verdictOf(bookings);
  // The names count as well, so the list waits for them instead of first showing rows without
  // names.
  const isLoading = [schedule, bookings, ...names.reads].some((read) => read.isLoading);
  // Guards the message that there is nothing on this day. If the schedule has no value and the
  // reservations are empty, items is empty too, but the message must not appear, because the
  // missing half could hold entries.
  const isKnown = schedule.value !== undefined && (verdict.kind === "rows" || verdict.kind === "empty");
  return (
    <div className={styles.facet} data-my-schedule-facet="">
      {canPickPerson && (
        <div className={styles.person}>
          <ChoiceField label={copy.person} value={person} onChange={pick} data-my-sched-person="">
            <option value={session.clinician.id}>
              {inLanguage(session.clinician.fullName, session.clinician.fullNameAr, isAr)} {copy.me}
            </option>
            {names.staff
              ?.filter(({ id }) => id !== session.clinician.id)
              .map(({ id, label }) => (
                <option key={id} value={id}>
                  {label}
                </option>
              ))}
          </ChoiceField>
        </div>
      )}
      <DayBar day={day} onDay={chooseDay} mark="data-my-sched" fieldMark="data-my-sched-date" />
      <DayFailure day={[schedule, bookings]} names={[...names.reads, patients.read]} mark="data-my-sched" />
      {(verdict.cached || verdict.kind === "offline") && !bookings.failure && (
        <ListReadState verdict={verdict} scope="my-schedule" isAr={isAr} />
      )}
      {isLoading && <DayLoading mark="data-my-sched" />}
      {!isLoading && items.length > 0 && (
        <ul className={styles.list}>
          {items.map((item) => (
            <Item key={item.id} item={item} names={names} patientName={patients.nameOf} />
          ))}
        </ul>
      )}
      {!isLoading && isKnown && items.length === 0 && (
        <DayEmpty mark="data-my-sched">
          <p>{copy.empty}</p>
        </DayEmpty>
      )}
    </div>
  );
}

type ItemProps = { item: DayItem; names: ClinicNames; patientName: (id: Id | null) => string };

/**
 * Draws one row from either source. DayItem allows exactly one of booking and entry, so the early
 * return for a booking also tells the type checker that entry is present below it.
 */
function Item({ item, names, patientName }: ItemProps) {
  const { lang, isAr } = useStaff();
  const copy = COPY[lang];
  const { id, start, end, entry, booking } = item;
  // What both kinds of row share. The id has a prefix from dayOf, "e-" or "r-", so an entry and an
  // appointment with the same id don't collide.
  const row = { id, start, end, mark: "data-my-sched-row" } as const;
  if (booking) {
    const { patientId, name, nameAr } = booking;
    return (
      <DayRow
        {...row}
        title={bookingReason(booking, isAr) || copy.what.booking}
        chips={[copy.kinds.booking]}
        patientId={patientId}
        patientName={inLanguage(name, nameAr, isAr)}
        ofBooking={
          <>
            <OtherFile booking={booking} />
            <PatientWords booking={booking} />
          </>
        }
        note={null}
      />
    );
  }
  // This works without a check only because the booking branch has returned already. Moved above
  // it, the destructuring would throw for appointments.
  const { kind, roomId, itemId, subject, patientId, note } = entry;
  // An assistant entry names no thing, because the assistant is the very person whose day this is.
  // Its title falls through to the subject, and without one to the general "Assisting". A room
  // entry has the room as its title, which is why its second chip is null, while the other kinds
  // show the room there.
  const thing = { room: names.nameOf(roomId), assistant: "", equipment: names.nameOf(itemId) }[kind];
  return (
    <DayRow
      {...row}
      title={thing || subject || copy.what[kind]}
      chips={[copy.kinds[kind], kind === "room" ? null : names.nameOf(roomId)]}
      patientId={patientId}
      patientName={patientName(patientId)}
      note={note}
    />
  );
}
