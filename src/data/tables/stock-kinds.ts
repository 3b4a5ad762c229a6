// The two kinds of stock items. An item without a kind is a disposable.
import type { InventoryItem } from "../records/stock.ts";

export const INVENTORY_KINDS = ["disposable", "device"] as const;
export type InventoryKind = (typeof INVENTORY_KINDS)[number];
export type InventoryKindFilter = InventoryKind | "all";

type Item = Partial<Pick<InventoryItem, "kind">>;

export const isDevice = (item: Item): boolean => item.kind === "device";

export const bucketOf = (item: Item): InventoryKind => (isDevice(item) ? "device" : "disposable");

export const matchesKindFilter = (item: Item, filter: InventoryKindFilter): boolean =>
  filter === "all" || bucketOf(item) === filter;

export function kindLabel(kind: InventoryItem["kind"] | undefined, isAr: boolean): string {
  if (kind === "device") return isAr ? "جهاز" : "Device";
  return isAr ? "مستهلك" : "Disposable";
}

export function kindFilterLabel(filter: InventoryKindFilter, isAr: boolean): string {
  if (filter === "all") return isAr ? "الكل" : "All";
  if (filter === "device") return isAr ? "أجهزة" : "Devices";
  return isAr ? "مستهلكات" : "Disposables";
}
