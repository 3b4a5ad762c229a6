// What can be typed about a material, and the words for it, in its row and in the form for a new one.
import type { StockItemFields } from "../../../data/api/clinic/rooms-and-stock.ts";
import type { InventoryItem } from "../../../data/records/stock.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { readQuantity } from "../../../data/tables/typed-number.ts";

export type TypedField = "name" | "nameAr" | "unit" | "notes" | "quantity";

export const NO_NAME = { en: "Name is required", ar: "الاسم مطلوب" };
export const NO_QUANTITY = { en: "Invalid quantity", ar: "كمية غير صالحة" };
export const CHANGED = {
  en: (name: string) => `${name}: not saved yet — a colleague has changed this meanwhile.`,
  ar: (name: string) => `${name}: لم يُحفظ بعد، فقد عدّلها أحد زملائك في هذه الأثناء.`,
};
export const NOT_READ = { en: "Could not load the list", ar: "تعذّر تحميل القائمة" };
export const KIND = { en: "Kind", ar: "النوع" };

export const nameOf = ({ name, nameAr }: InventoryItem, isAr: boolean) => inLanguage(name, nameAr, isAr);

/** "Gloves (box)" */
export const nameWithUnit = (item: InventoryItem, isAr: boolean) =>
  nameOf(item, isAr) + (item.unit ? ` (${item.unit})` : "");

/** What the typed text means; null when this field can't have it. */
export function readTyped<Name extends TypedField>(name: Name, text: string): StockItemFields[Name] | null;
export function readTyped(name: TypedField, text: string): string | number | null {
  if (name === "quantity") return readQuantity(text);
  return text.trim() || (name === "name" ? null : "");
}
