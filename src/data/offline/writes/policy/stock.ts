/*
 * Makes a usage event from what was reported and puts it into the `listInventoryUsage` copies. The
 * caller gets an event from the same builder.
 */
import type { InventoryUsageEvent } from "../../../records/stock.ts";
import { addedFirst, asTaken } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { number, text } from "./values.ts";

type ReportArgs = [
  usage?: Partial<Pick<InventoryUsageEvent, "itemId" | "itemName" | "units" | "patientId" | "note">>,
];

/**
 * The event starts unconfirmed: status "pending", with nobody confirming and no applied units.
 * Units given as the text "3 boxes" are read as 3, and a missing or unreadable number as 0.
 */
const eventOf = ([usage]: ReportArgs, { session, newId, at }: WriteContext): InventoryUsageEvent => ({
  id: newId,
  itemId: usage?.itemId ?? null,
  itemName: text(usage?.itemName),
  units: number(usage?.units),
  patientId: usage?.patientId ?? null,
  note: usage?.note ?? null,
  status: "pending",
  reportedBy: session?.clinician.id ?? null,
  confirmedBy: null,
  confirmedAt: null,
  appliedUnits: null,
  createdAt: at,
});

export const reportUsage = {
  refAt: 0,

  // Without an item name, the start of the item's id stands in, so that the label still tells
  // reports apart.
  label: ([usage]: ReportArgs) =>
    `Stock used · ${text(usage?.itemName).slice(0, 40) || text(usage?.itemId).slice(0, 8)} ×${number(usage?.units)}`,

  changes: (args: ReportArgs, context: WriteContext) => [
    addedFirst("listInventoryUsage", asTaken(eventOf(args, context), context), [
      "reportedBy",
      "itemName",
      "units",
      "patientId",
      "note",
    ]),
  ],

  answer: eventOf,

  realIdOf: (event: InventoryUsageEvent | null) => event?.id ?? null,
};
