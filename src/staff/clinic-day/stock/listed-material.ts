// Whether a material that somebody types as a new one is in stock already, so that no list has it twice.
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { InventoryItem } from "../../../data/records/stock.ts";
import { noteWork } from "../../../data/requests/api-fetch.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { haveSameName } from "../../../data/tables/names-agree.ts";
import { foldName } from "../../../data/tables/search-text.ts";
import { readAtClinic } from "../../workspace/reads/read-at-clinic.ts";

type Typed = { name: string; nameAr?: string; unit: string };

/** Nobody waits longer for a material to be added. */
const PATIENCE_MS = 2_000;

/** A colleague may have added it since the screen has read `items`. Those count when the clinic doesn't answer. */
export async function presentItems(db: ClinicData, items: InventoryItem[]): Promise<InventoryItem[]> {
  const asked = readAtClinic(db, "listInventoryItems");
  return (await noteWork(withinTime(asked, PATIENCE_MS)).catch(() => null)) ?? items;
}

const namesakesIn = (items: InventoryItem[], { name, nameAr = "" }: Typed) =>
  items.filter((item) => haveSameName([item.name, item.nameAr ?? ""], [name, nameAr]));

/** With the typed unit, or where only one of the two has a unit. Gloves may be listed by the box and by the piece. */
export function findListed(items: InventoryItem[], typed: Typed): InventoryItem | undefined {
  const unit = foldName(typed.unit);
  const listed = namesakesIn(items, typed).map((item) => ({ item, unit: foldName(item.unit ?? "") }));
  const found = listed.find((each) => each.unit === unit) ?? listed.find((each) => !each.unit || !unit);
  return found?.item;
}

/** Also with another unit, for somebody who only wants to name what they have used. */
export const findNamesake = (items: InventoryItem[], typed: Typed): InventoryItem | undefined =>
  findListed(items, typed) ?? namesakesIn(items, typed)[0];
