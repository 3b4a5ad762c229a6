// An item of the price list while somebody fills it in: all texts. An empty price is "not priced yet", and 0 is free.
import type { BillableItemFields } from "../../../data/api/clinic/prices.ts";
import { latinDigits } from "../../../data/tables/latin-digits.ts";
import { MAX_UNIT_PRICE } from "../../../data/tables/price-list-limits.ts";

export type PriceDraft = Omit<BillableItemFields, "unitPriceIqd"> & { price: string };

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

/** The ".00" of a pasted "2,500.00". Three digits would be thousands. */
const PART_OF_DINAR = /(?<=\d)[.,٫]\d{1,2}\D*$/;

/** The digits of what was typed or pasted. What would make the price too large is not taken. */
export function typedPrice(text: string, before: string): string {
  const digits = latinDigits(text).replace(PART_OF_DINAR, "").replace(/\D/g, "");
  return Number(digits) > MAX_UNIT_PRICE ? before : digits;
}
