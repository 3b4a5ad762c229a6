// Stock, and the uses of it that reception confirms.
import type { Area } from "../core/platform.ts";

/**
 * A use keeps its own itemName, which is required, while itemId may be null, so it can be recorded
 * for something that isn't in the stock list. Amounts are real numbers, so half a unit is
 * possible. The confirmation columns may stay null.
 */
export const stock: Area = {
  name: "stock",
  tables: `
    create table if not exists inventoryItems (
      id text primary key, clinicId text not null references clinics (id), name text not null, nameAr text, unit text,
      quantity real not null, notes text, kind text, createdAt text not null, archivedAt text
    );
    create table if not exists inventoryUsage (
      id text primary key, clinicId text not null references clinics (id), itemId text references inventoryItems (id),
      itemName text not null, units real not null, patientId text, note text, status text not null,
      reportedBy text, confirmedBy text, confirmedAt text, appliedUnits real, createdAt text not null, archivedAt text
    );
    create index if not exists usageOfClinic on inventoryUsage (clinicId, createdAt);
  `,
};
