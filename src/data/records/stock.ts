// Stock and what was used of it.
import type { Id, Iso } from "./session.ts";

export const INVENTORY_KINDS = ["disposable", "device"] as const;
export type InventoryKind = (typeof INVENTORY_KINDS)[number];

export type InventoryItem = {
  id: Id;
  name: string;
  nameAr: string | null;
  unit: string | null;
  quantity: number;
  notes: string | null;
  /** Null counts as disposable. */
  kind: InventoryKind | null;
  archivedAt: Iso | null;
};

/** What a clinician says was used. It leaves the stock when reception confirms it. */
export type InventoryUsageEvent = {
  id: Id;
  itemId: Id | null;
  itemName: string;
  units: number;
  patientId: Id | null;
  note: string | null;
  status: "pending" | "confirmed" | "dismissed";
  reportedBy: Id | null;
  /** Who decided, for or against it. */
  confirmedBy: Id | null;
  confirmedAt: Iso | null;
  appliedUnits: number | null;
  createdAt: Iso;
};

export const USAGE_ACTIONS = ["confirm", "dismiss"] as const;
export type UsageAction = (typeof USAGE_ACTIONS)[number];

export type InventoryUsageDecision = {
  event: InventoryUsageEvent;
  /** Taken off the stock: never more than was there, and nothing of a device. */
  applied: number;
  /** What is left of the item; null when the report names none, or one that was removed from the list. */
  remaining: number | null;
};
