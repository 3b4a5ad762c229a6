// The treatments and drugs of a visit, which make up its invoice.
import { MX_KINDS, type MxItem } from "../../../src/data/records/billing.ts";
import { fmtIqd, inDinars } from "../../../src/data/tables/money.ts";
import { MAX_PRICE } from "../../../src/data/tables/typed-number.ts";
import {
  finiteNumber,
  oneOf,
  optional,
  orNull,
  readFields,
  readGiven,
  text,
  trimmedText,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import type { Call } from "../../core/route.ts";
import { giveInvoiceNo, visitRecords, visitsOfPatient } from "../chart/visits.ts";
import { patientRecords } from "../patients/patients.ts";
import { type Activity, journal } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { holdDiscountCap } from "./billing-settings.ts";

/**
 * Only these columns belong to an item as it is answered. `clinicId`, `createdAt` and `archivedAt`
 * stay in the table.
 */
const itemRecords = new Records<MxItem>("mxItems", {
  id: true,
  visitId: true,
  kind: true,
  name: true,
  cost: true,
  clientRef: true,
});

export const ledger: Area = {
  name: "ledger",
  tables: `
    create table if not exists mxItems (
      id text primary key, clinicId text not null references clinics (id),
      visitId text not null references visits (id), kind text not null, name text not null, cost real not null,
      createdAt text not null, archivedAt text, clientRef text
    );
    -- Sums over a clinic's invoices read this index alone, which is several times faster.
    create index if not exists billedOfVisit on mxItems (visitId, archivedAt, kind, name, cost);
    -- The figures count how often each name was billed.
    create index if not exists billedNames on mxItems (clinicId, name, kind) where archivedAt is null;
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // `ledgerOf` doesn't look at the clinic when it reads items, so the patient is checked here
    // first.
    staff.get("/api/staff/patients/:id/mx", (call) =>
      ledgerOf(platform, patientRecords.own(call, call.path.id).id),
    );
    // `make` returns just an id, and `read` builds the answer from the stored item.
    staff.create("/api/staff/visits/:id/mx", {
      kind: "ledger item",
      make: addItem,
      read: (call, id) => itemRecords.made(call, id),
    });
    staff.patch("/api/staff/mx/:id", changeItem);
    staff.delete("/api/staff/mx/:id", deleteItem);
  },
};

/** A cost that is no number on the device arrives as null. It is refused, since 0 would make the treatment free. */
const nameAndCost = {
  name: optional(trimmedText(), ""),
  // In thousands of dinars, negative for a discount.
  cost: finiteNumber(-MAX_PRICE, MAX_PRICE),
};

/**
 * Keyed by the visit's id.
 */
type Ledger = Record<string, { procedures: MxItem[]; drugs: MxItem[] }>;

/** Every live visit has an entry, even an empty one: devices can add items only where there is one. */
function ledgerOf(platform: Platform, patientId: string): Ledger {
  // The oldest come first, and the rowid decides between items of the same instant.
  const items = itemRecords.list(
    platform,
    `where visitId in (select id from visits where patientId = ?) and archivedAt is null order by createdAt, rowid`,
    patientId,
  );
  const byVisit = Map.groupBy(items, (item) => item.visitId);
  // The visits lead and not the items, so an item whose visit isn't in the patient's list is left
  // out.
  return Object.fromEntries(
    visitsOfPatient(platform, patientId).map(({ id }) => {
      // Grouping makes no key for a kind without items, so both need a default.
      const { procedure = [], drug = [] } = Object.groupBy(byVisit.get(id) ?? [], (item) => item.kind);
      return [id, { procedures: procedure, drugs: drug }];
    }),
  );
}

function addItem(call: Call<Staff, "/api/staff/visits/:id/mx">): string {
  const { platform, who, body } = call;
  // Looked up before anything is written: a visit of another clinic ends here with 404.
  const visit = visitRecords.own(call, call.path.id);
  const fields = readFields(body, { kind: oneOf(...MX_KINDS), clientRef: orNull(text(100)) });
  // A field that was not sent is missing from the result and gets its default here, so `{ kind:
  // "drug" }` alone makes a nameless item at 0.
  const { name = "", cost = 0 } = readGiven(body, nameAndCost);
  const id = itemRecords.add(call, {
    ...fields,
    visitId: visit.id,
    name,
    cost,
    createdAt: platform.clock.iso(),
  });
  // A number comes back only if the visit had none so far, which is why later items of the visit
  // write no `charge.create`.
  const invoiceNo = giveInvoiceNo(platform, visit.id);
  if (invoiceNo !== null) {
    journal(platform, who.clinicId, who, {
      action: "charge.create",
      entityType: "patient_charge",
      entityId: visit.id,
      ref: String(invoiceNo),
    });
  }
  // A negative cost is a discount. `holdDiscountCap` is given the visit and not the new cost, and
  // runs once the item is stored. The entry has no "before", as the line is new.
  if (cost < 0) {
    holdDiscountCap(call, visit.id);
    journalPrice(call, "charge.edit", null, itemRecords.made(call, id));
  }
  return id;
}

type ItemCall = Call<Staff, "/api/staff/mx/:id">;

function changeItem(call: ItemCall): MxItem {
  // Only the fields that were sent are checked and changed, so a new name alone leaves the cost as
  // it is.
  const changes = readGiven(call.body, nameAndCost);
  const before = itemRecords.own(call, call.path.id);
  const after = itemRecords.change(call, before.id, changes);
  // True only for a new or a deeper discount. From 5 to -3 it holds, as -3 is below 0, and from -8
  // to -10 as well. From -8 to -5 or from 80 to 62.5 it doesn't.
  if (after.cost < Math.min(before.cost, 0)) holdDiscountCap(call, before.visitId);
  // A new name alone is not logged, but a later entry shows it.
  if (after.cost !== before.cost) journalPrice(call, "charge.edit", before, after);
  return after;
}

function deleteItem(call: ItemCall): { ok: true } {
  // `find` comes back empty for an item that was deleted before, so a repeated deletion logs
  // nothing. `archive` then decides on the answer, which is a 404 for another clinic.
  const item = itemRecords.find(call.platform, call.who.clinicId, call.path.id);
  if (item) journalPrice(call, "charge.delete", item, null);
  return itemRecords.archive(call, call.path.id);
}

/**
 * The owner can look up who made an invoice smaller. A line that cost nothing so far was only being filled in, unless it
 * became a discount.
 */
function journalPrice(
  { platform, who }: Pick<Call<Staff>, "platform" | "who">,
  action: Activity["action"],
  before: MxItem | null,
  after: MxItem | null,
): void {
  // After a deletion only `before` is left to tell which item it was.
  const item = after ?? before;
  // From 0 to 80 is skipped, and so is deleting a line at 0. From 0 to -30 passes through its
  // negative cost, and 80 to 62.5 or to nothing through its earlier one. A raised price is logged
  // too, such as 80 to 90.
  if (!item || (!before?.cost && !(item.cost < 0))) return;
  const { invoiceNo } = visitRecords.made({ platform, who }, item.visitId);
  journal(platform, who.clinicId, who, {
    action,
    entityType: "patient_charge_item",
    entityId: item.id,
    ref: invoiceNo?.toString(),
    changes: { line: { before: before && lineText(before), after: after && lineText(after) } },
  });
}

/**
 * 62.5 with the name Crown reads "62,500 IQD · Crown". An empty name drops out together with its
 * separator.
 */
const lineText = ({ name, cost }: MxItem): string =>
  [fmtIqd(inDinars(cost), false), name].filter(Boolean).join(" · ");
