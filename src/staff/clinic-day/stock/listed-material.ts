// Whether a material that somebody types as a new one is in stock already, so that no list has it twice.
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { InventoryItem } from "../../../data/records/stock.ts";
import { noteWork } from "../../../data/requests/api-fetch.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { haveSameName } from "../../../data/tables/names-agree.ts";
import { foldName } from "../../../data/tables/search-text.ts";
import type { FormReference } from "../../workspace/form-reference.ts";
import { readAtClinic } from "../../workspace/reads/read-at-clinic.ts";

type Typed = { name: string; nameAr?: string; unit: string };

/** Nobody waits longer for a material to be added. On many lines an answer takes more than two seconds. */
const PATIENCE_MS = 5_000;

/**
 * What the clinic has in stock now: a colleague may have added something since the screen has read `items`, which count when no
 * answer comes. Without what the form has added itself, if that answer was lost.
 */
export async function othersInStock(
  db: ClinicData,
  items: InventoryItem[],
  { mayHaveMade }: FormReference,
): Promise<InventoryItem[]> {
  const asked = readAtClinic(db, "listInventoryItems");
  const present = await noteWork(withinTime(asked, PATIENCE_MS)).catch(() => null);
  return (present ?? items).filter((item) => !mayHaveMade(item));
}

/** Compared names lose blanks and hyphens, but sutures "4-0" aren't "40". */
const keepSizes = (name: string) => name.replace(/(?<=\p{Nd})[\s\p{Pd}]+(?=\p{Nd})/gu, "/");

const namesakesIn = (items: InventoryItem[], { name, nameAr = "" }: Typed) =>
  items.filter((item) =>
    haveSameName([item.name, item.nameAr ?? ""].map(keepSizes), [name, nameAr].map(keepSizes)),
  );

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
