// An item of the price list while somebody fills it in: all texts. An empty price is "not priced yet", and 0 is free.
import type { BillableItemFields } from "../../../data/api/clinic/prices.ts";
import type { BillableKind } from "../../../data/records/billing.ts";

export type PriceDraft = Omit<BillableItemFields, "unitPriceIqd"> & { price: string };

/** The names of their texts. */
export const KIND_LABELS = {
  drug: "billCatalogKindDrugOnly",
  material: "billCatalogKindMaterial",
} as const satisfies Record<BillableKind, string>;

export const EMPTY_DRAFT: PriceDraft = { kind: "drug", name: "", nameAr: "", unit: "", price: "" };

export const draftOf = ({ kind, name, nameAr, unit, unitPriceIqd }: BillableItemFields): PriceDraft => ({
  kind,
  name,
  nameAr,
  unit,
  price: unitPriceIqd === null ? "" : String(unitPriceIqd),
});

export const fieldsOf = ({ kind, name, nameAr, unit, price }: PriceDraft): BillableItemFields => ({
  kind,
  name: name.trim(),
  nameAr: nameAr.trim(),
  unit: unit.trim(),
  unitPriceIqd: price === "" ? null : Number(price),
});
