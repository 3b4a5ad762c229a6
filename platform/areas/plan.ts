// The treatment plan: at most one live step for each stage.
import type { Area } from "../core/platform.ts";

export const plan: Area = {
  name: "plan",
  tables: `
    create table if not exists planSteps (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), stage text not null, title text not null, notes text not null,
      createdAt text not null, archivedAt text
    );
    create unique index if not exists livePlanStep on planSteps (patientId, stage) where archivedAt is null;
  `,
};
