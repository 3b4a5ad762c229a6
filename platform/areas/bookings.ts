// The appointment book.
import type { Area } from "../core/platform.ts";

/**
 * A booking may exist before its patient has a file, so patientId can be null while name is
 * required. The unique index keeps a bookingRef from being used twice within a clinic, but two
 * clinics may use the same one. Bookings without a reference don't collide, because SQLite treats
 * nulls in a unique index as different. Each statement can be run again on a database that already
 * has its table or index.
 */
export const bookings: Area = {
  name: "bookings",
  tables: `
    create table if not exists reservations (
      id text primary key, clinicId text not null references clinics (id), patientId text references patients (id),
      name text not null, nameAr text not null default '', mobilePhone text not null default '', phoneKey text,
      sex text not null, chiefComplaint text not null default '', note text, duration text not null default '',
      slotStart text not null, slotMinutes integer not null, dayKey text not null,
      assignedClinicianId text, shared boolean not null, serviceId text, visitIntent text not null,
      status text not null, channel text, confirmedAt text, bookingRef text, groupId text, groupSeq integer,
      rebookedFromId text, rebookedFromSlot text, prevSlotStart text, rescheduledAt text,
      canceledAt text, canceledReason text,
      createdAt text not null, createdBy text,
      canceledByPatient boolean not null default false, movedByPatientAt text,
      arrivalVisitId text, arrivedAt text, madeFirstArrival boolean not null default false, archivedAt text
    );
    create index if not exists reservationsOfClinic on reservations (clinicId, slotStart);
    create index if not exists reservationsOfPatient on reservations (patientId, slotStart);
    create unique index if not exists bookingRefs on reservations (clinicId, bookingRef);
  `,
};
