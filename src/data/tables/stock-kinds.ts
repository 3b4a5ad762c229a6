// The kinds of stock items. An item without a kind is a disposable.
import { INVENTORY_KINDS, type InventoryItem, type InventoryKind } from "../records/stock.ts";
import type { Lang } from "./in-language.ts";

export type InventoryKindFilter = InventoryKind | "all";

type Words = { one: Record<InventoryKind, string>; filter: Record<InventoryKindFilter, string> };

/**
 * The Record types make the type check fail when a language, a kind or a filter lacks its words.
 */
const COPY: Record<Lang, Words> = {
  en: {
    one: { disposable: "Disposable", device: "Device" },
    filter: { all: "All", disposable: "Disposables", device: "Devices" },
  },
  ar: {
    one: { disposable: "مستهلك", device: "جهاز" },
    filter: { all: "الكل", disposable: "مستهلكات", device: "أجهزة" },
  },
};

type Item = Partial<Pick<InventoryItem, "kind">>;

export const isDevice = (item: Item): boolean => item.kind === "device";

/**
 * Only an exact match is found, so null, undefined and a value outside INVENTORY_KINDS all become
 * "disposable". Both matchesKindFilter and kindLabel go through here, which keeps an item's label
 * in step with the filter that lists it.
 */
export const bucketOf = ({ kind }: Item): InventoryKind =>
  INVENTORY_KINDS.find((known) => known === kind) ?? "disposable";

export const matchesKindFilter = (item: Item, filter: InventoryKindFilter): boolean =>
  filter === "all" || bucketOf(item) === filter;

export const kindLabel = (kind: InventoryItem["kind"] | undefined, isAr: boolean): string =>
  COPY[isAr ? "ar" : "en"].one[bucketOf({ kind })];

export function kindFilterLabel(filter: InventoryKindFilter, isAr: boolean): string {
  const copy = COPY[isAr ? "ar" : "en"].filter;
  // A value outside the type can still arrive at run time; it has no entry here and gets the
  // disposables' label.
  return copy[filter] ?? copy.disposable;
}
