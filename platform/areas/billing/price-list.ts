// What drugs and materials cost at the clinic.
import type { Area } from "../../core/platform.ts";

export const priceList: Area = {
  name: "price-list",
  tables: `
    create table if not exists billableItems (
      id text primary key, clinicId text not null references clinics (id), kind text not null, name text not null,
      nameAr text not null, unit text not null, unitPriceIqd integer, sortOrder integer not null,
      createdAt text not null, archivedAt text
    );
  `,
};
