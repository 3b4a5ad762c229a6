// Invoices, built from the ledger at every read, and what was paid on them.
import type { Area } from "../core/platform.ts";

export const invoices: Area = {
  name: "invoices",
  tables: `
    create table if not exists payments (
      id text primary key, clinicId text not null references clinics (id),
      visitId text not null references visits (id), patientId text not null references patients (id),
      kind text not null, amountIqd integer not null, method text not null, methodNote text not null,
      payer text not null, recipient text not null, paidAtISO text not null, createdAtISO text not null,
      recordedBy text, archivedAt text
    );
    create index if not exists paymentsOfVisit on payments (visitId);
  `,
};
