// Patients who forgot the username of the patient app and asked the clinic for it.
import type { Area } from "../../core/platform.ts";

export const usernameRequests: Area = {
  name: "username-requests",
  tables: `
    create table if not exists usernameRequests (
      id text primary key, clinicId text not null references clinics (id), patientId text references patients (id),
      phone text not null, status text not null, createdAt text not null, resolvedAt text, resolvedBy text,
      archivedAt text
    );
  `,
};
