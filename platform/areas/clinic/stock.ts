// The clinic's stock. Staff report what they used, and reception confirms it.
import {
  INVENTORY_KINDS,
  type InventoryItem,
  type InventoryUsageDecision,
  type InventoryUsageEvent,
  USAGE_ACTIONS,
} from "../../../src/data/records/stock.ts";
import { isDevice } from "../../../src/data/tables/stock-kinds.ts";
import {
  filledText,
  finiteNumber,
  LONGEST_TEXT,
  oneOf,
  orNull,
  readFields,
  readGiven,
  textOrNull,
} from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { besideUnseen } from "../../core/seen-texts.ts";
import { patientRecords } from "../patients/patients.ts";
import { desk, type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * Also used by the room schedule, to check that a piece of equipment belongs to the clinic.
 */
export const stockItems = new Records<InventoryItem>("inventoryItems", {
  id: true,
  name: true,
  nameAr: true,
  unit: true,
  quantity: true,
  notes: true,
  kind: true,
  archivedAt: true,
});

const stockUses = new Records<InventoryUsageEvent>("inventoryUsage", {
  id: true,
  itemId: true,
  itemName: true,
  units: true,
  patientId: true,
  note: true,
  status: true,
  reportedBy: true,
  confirmedBy: true,
  confirmedAt: true,
  appliedUnits: true,
  createdAt: true,
});

/**
 * Removing an item only archives it, so `itemId` of old uses keeps pointing to a row. `quantity`
 * is a floating-point column, which is why deductions are rounded.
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
    create index if not exists usageOfItem on inventoryUsage (itemId);
    create index if not exists usageOfClinic on inventoryUsage (clinicId, createdAt);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/inventory", (call) => ({ items: stockItems.listOfClinic(call) }));
    staff.create("/api/staff/inventory", {
      kind: "stock item",
      make: (call) =>
        stockItems.add(call, { ...readFields(call.body, itemFields), createdAt: platform.clock.iso() }),
      read: (call, id) => stockItems.made(call, id),
    });
    // `own` comes first: it refuses an item of another clinic, and gives the stored values with
    // which `besideUnseen` compares what the client says it has seen.
    staff.patch("/api/staff/inventory/:id", (call) => {
      const item = stockItems.own(call, call.path.id);
      // A quantity too: typed over an old one, it would undo what was deducted meanwhile.
      return stockItems.change(
        call,
        item.id,
        besideUnseen(call.body, item, readGiven(call.body, itemFields)),
      );
    });
    staff.delete("/api/staff/inventory/:id", (call) => stockItems.archive(call, call.path.id));

    // The second placeholder is a condition by itself: true lets every status through, false
    // leaves only the pending ones. Any `status` other than "all" therefore gives the pending
    // list.
    staff.get("/api/staff/inventory/usage", ({ who, query }) => ({
      events: stockUses.list(
        platform,
        "where clinicId = ? and (status = 'pending' or ?) order by createdAt desc, rowid desc",
        who.clinicId,
        query.get("status") === "all",
      ),
    }));
    staff.create("/api/staff/inventory/usage", {
      kind: "stock use",
      make: reportUse,
      read: (call, id) => stockUses.made(call, id),
    });
    // Any of the staff who reach these routes may report a use, but only the desk may decide on
    // it.
    staff.patch("/api/staff/inventory/usage/:id", decideUse, { may: desk });
  },
};

/**
 * A quantity may be 0 but not negative. `kind` may be null, and `decideUse` deducts from such an
 * item as from any that isn't a device.
 */
const itemFields = {
  name: filledText(),
  nameAr: textOrNull(),
  unit: textOrNull(),
  quantity: finiteNumber(0),
  notes: textOrNull(LONGEST_TEXT),
  kind: orNull(oneOf(...INVENTORY_KINDS)),
};

/** Doesn't change the quantity yet: reception checks the report first. */
function reportUse(call: Call<Staff>): string {
  const { platform, who, body } = call;
  // Units must be above zero. `itemName` is missing here because it is only required when there is
  // no `itemId`.
  const use = readFields(body, {
    itemId: textOrNull(),
    units: finiteNumber(Number.MIN_VALUE),
    patientId: textOrNull(),
    note: textOrNull(LONGEST_TEXT),
  });
  if (use.patientId) patientRecords.own(call, use.patientId);
  // The item's name is copied into the report, so a later change of name doesn't alter it. Status,
  // reporter and time come from the server.
  return stockUses.add(call, {
    ...use,
    itemName: use.itemId
      ? stockItems.own(call, use.itemId).name
      : readFields(body, { itemName: filledText() }).itemName,
    status: "pending",
    reportedBy: who.seatId,
    createdAt: platform.clock.iso(),
  });
}

function decideUse(call: Call<Staff, "/api/staff/inventory/usage/:id">): InventoryUsageDecision {
  const { platform, who, path, body } = call;
  const use = stockUses.own(call, path.id);
  // `made` finds the item even if it has been archived, which the next steps need in order to
  // compare the times.
  const named = use.itemId ? stockItems.made(call, use.itemId) : null;
  // On the first decision this is now, on a repetition the time of that decision. If a use was
  // confirmed at 10:00 and the item removed at 10:05, a repetition at 10:06 still counts the item
  // as present and answers with its quantity. If it was removed at 09:55, both answers have null.
  const decidedAt = use.confirmedAt ?? platform.clock.iso();
  // Nothing is deducted of a material that somebody had removed from the list by then.
  const item = named?.archivedAt && named.archivedAt <= decidedAt ? null : named;
  // This must come before the check of the status: a repeated request finds the event already
  // decided and would otherwise get 409. Nothing is deducted again. `remaining` is the quantity at
  // present, which later uses may have lowered.
  if (call.isRepeated) {
    return { event: use, applied: use.appliedUnits ?? 0, remaining: item?.quantity ?? null };
  }
  const { action } = readFields(body, { action: oneOf(...USAGE_ACTIONS) });
  if (use.status !== "pending") throw new Refusal(409, "already_handled");
  const isDeducted = action === "confirm" && item !== null && !isDevice(item);
  // No more is taken than there is: of 1.5 in stock, a use of 2 takes 1.5 and leaves 0.
  const applied = isDeducted ? Math.min(use.units, item.quantity) : 0;
  if (item && applied > 0) {
    platform.store.update("inventoryItems", item.id, { quantity: withoutNoise(item.quantity - applied) });
  }
  // Dismissing stores null, while a confirmation that deducted nothing stores 0. `confirmedBy` and
  // `confirmedAt` are filled for both outcomes.
  const event = stockUses.change(call, use.id, {
    status: action === "confirm" ? "confirmed" : "dismissed",
    confirmedBy: who.seatId,
    confirmedAt: platform.clock.iso(),
    appliedUnits: action === "confirm" ? applied : null,
  });
  // The item is read again because `item` still holds the quantity from before the deduction.
  return { event, applied, remaining: item && stockItems.made(call, item.id).quantity };
}

/** Makes 0.3 - 0.1 equal 0.2, not 0.19999999999999998. */
const withoutNoise = (quantity: number) => Number(quantity.toFixed(6));
