import type { InventoryUsageEvent } from "../../../records/stock.ts";
import { addFirst } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { number, text } from "./values.ts";

type ReportArgs = [
  usage?: Partial<Pick<InventoryUsageEvent, "itemId" | "itemName" | "units" | "patientId" | "note">>,
];

export const reportUsage = {
  refAt: 0,

  label: ([usage]: ReportArgs) =>
    `Stock used · ${text(usage?.itemName).slice(0, 40) || text(usage?.itemId).slice(0, 8)} ×${number(usage?.units)}`,

  async prepare([usage]: ReportArgs, { scope, session, newId }: WriteContext) {
    const event: InventoryUsageEvent = {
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
      createdAt: new Date().toISOString(),
    };
    return { result: event, change: () => addFirst(scope, "listInventoryUsage", event) };
  },

  realIdOf: (event: InventoryUsageEvent | null) => event?.id ?? null,
};
