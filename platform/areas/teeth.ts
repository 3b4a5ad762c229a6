// The charted teeth of the patients, and the numbering in which the clinic reads them.
import type { Area } from "../core/platform.ts";

export const teeth: Area = {
  name: "teeth",
  tables: `
    create table if not exists teeth (
      patientId text not null references patients (id), clinicId text not null, tooth text not null,
      status text not null, condition text, procedureStatus text, surfaces json not null, note text not null,
      updatedAt text not null, recordedAt text not null, updatedBy text, history json not null,
      primary key (patientId, tooth)
    ) without rowid;
  `,
};
