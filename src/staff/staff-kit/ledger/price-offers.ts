// What the clinic's price list offers while somebody types the name of a drug or material.
import type { BillableItem } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { foldText } from "../../../data/tables/search-text.ts";

export type PriceOffer = {
  id: Id;
  /** In the language that it is typed in. */
  name: string;
  unit: string;
  /** Null is "not priced yet", and 0 is free. */
  priceIqd: number | null;
};

const MAX_OFFERS = 8;

/** Whether a word of the name begins like this. */
const begins = (name: string, typed: string): boolean => ` ${foldText(name)}`.includes(` ${typed}`);

export function offersFor(typed: string, items: BillableItem[], isAr: boolean): PriceOffer[] {
  const letters = foldText(typed).trim();
  if (!letters) return [];
  const offers = items.flatMap(({ id, name, nameAr, unit, unitPriceIqd: priceIqd }) => {
    const found = (isAr ? [nameAr, name] : [name, nameAr]).find((each) => begins(each, letters));
    return found ? [{ id, name: found, unit, priceIqd }] : [];
  });
  return offers.slice(0, MAX_OFFERS);
}
