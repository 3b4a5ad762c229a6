// Stock and what was used of it.
import type { Id, Iso } from "./session.ts";

export type InventoryItem = {
  id: Id;
  name: string;
  nameAr: string | null;
  unit: string | null;
  quantity: number;
  notes: string | null;
  /** Null counts as disposable. */
  kind: "disposable" | "device" | null;
  archivedAt: Iso | null;
};

export type InventoryUsageEvent = {
  id: Id;
  itemId: Id | null;
  itemName: string;
  units: number;
  patientId: Id | null;
  note: string | null;
  status: "pending" | "confirmed" | "dismissed";
  reportedBy: Id | null;
  confirmedBy: Id | null;
  confirmedAt: Iso | null;
  appliedUnits: number | null;
  createdAt: Iso;
};

export type InventoryUsageDecision = {
  event: InventoryUsageEvent;
  applied: number;
  remaining: number | null;
};
