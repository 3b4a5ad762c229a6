// Patients' visits. A visit is also what is billed.
import type { Area } from "../core/platform.ts";

/**
 * The unique index keeps an invoice number from being given twice in one clinic, while two clinics
 * may both have a number 7. Nulls don't clash in it, so any number of visits can be without an
 * invoice number. The texts default to empty, so an insert may leave them out.
 */
export const visits: Area = {
  name: "visits",
  tables: `
    create table if not exists visits (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), clinicianId text not null, visitType text not null,
      chiefComplaint text not null default '', duration text not null default '',
      presentIllness text not null default '', focusedHistory text not null default '',
      notes text not null default '', referral text not null default '',
      createdAt text not null, visitDate text not null default '', invoiceNo integer,
      fromSharedBooking boolean not null default false, archivedAt text
    );
    create index if not exists visitsOfPatient on visits (patientId, createdAt);
    create index if not exists visitsOfClinic on visits (clinicId, visitDate);
    create unique index if not exists invoiceNumbers on visits (clinicId, invoiceNo);
  `,
};
