// Treatments and drugs of a visit: what its invoice is made of.
import type { Area } from "../core/platform.ts";

export const ledger: Area = {
  name: "ledger",
  tables: `
    create table if not exists mxItems (
      id text primary key, clinicId text not null references clinics (id),
      visitId text not null references visits (id), kind text not null, name text not null, cost real not null,
      createdAt text not null, archivedAt text
    );
    create index if not exists itemsOfVisit on mxItems (visitId);
  `,
};
