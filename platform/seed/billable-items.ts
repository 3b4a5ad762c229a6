// The drugs and materials that the demonstration clinic sells, with their prices in dinars.
import type { BillableItem } from "../../src/data/records/billing.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";

/**
 * The same number must give the same id on each call, since the seed adds these rows by id and the
 * tests compare them by it.
 */
const id = idsOf("000b");

/**
 * Leaves out the two fields that `seedBillableItems` works out for itself, so an entry below that
 * lacks any other required field fails to compile.
 */
type Item = Omit<BillableItem, "sortOrder" | "archivedAt">;

/** In the order of the list. */
export const demoPrices = {
  amoxicillin: {
    id: id(1),
    kind: "drug",
    name: "Amoxicillin 500 mg",
    nameAr: "أموكسيسيلين ٥٠٠ ملغم",
    unit: "شريط",
    unitPriceIqd: 2500,
  },
  ibuprofen: {
    id: id(2),
    kind: "drug",
    name: "Ibuprofen 400 mg",
    nameAr: "إيبوبروفين ٤٠٠ ملغم",
    unit: "شريط",
    unitPriceIqd: 1500,
  },
  mouthwash: {
    id: id(3),
    kind: "drug",
    name: "Chlorhexidine mouthwash",
    nameAr: "غسول كلورهيكسيدين",
    unit: "قنينة",
    unitPriceIqd: 5000,
  },
  anaesthetic: {
    id: id(4),
    kind: "drug",
    name: "Lidocaine 2 %",
    nameAr: "بنج ليدوكايين ٢٪",
    unit: "أمبولة",
    unitPriceIqd: 2000,
  },
  nightGuardCase: {
    id: id(5),
    kind: "material",
    name: "Night guard case",
    nameAr: "علبة حفظ الواقي الليلي",
    unit: "قطعة",
    unitPriceIqd: 3000,
  },
  orthoWax: {
    id: id(6),
    kind: "material",
    name: "Orthodontic wax",
    nameAr: "شمع تقويم",
    unit: "علبة",
    unitPriceIqd: 0,
  },
  boneGraft: {
    id: id(7),
    kind: "material",
    name: "Bone graft 0.5 g",
    nameAr: "طعم عظمي ٠٫٥ غم",
    unit: "قنينة",
    unitPriceIqd: null,
  },
  amalgam: {
    id: id(8),
    kind: "material",
    name: "Amalgam capsule",
    nameAr: "كبسولة أملغم",
    unit: "كبسولة",
    unitPriceIqd: 4000,
  },
} satisfies Record<string, Item>;

/**
 * Prices go in as they stand, so the 0 of `orthoWax` and the null of `boneGraft` stay two
 * different values in the table.
 */
export function seedBillableItems({ add, on }: ClinicWriter): void {
  // String keys keep the order in which they are written, so amoxicillin gets `sortOrder` 1 and
  // amalgam 8. Moving an entry changes its place.
  for (const [index, item] of Object.values(demoPrices).entries()) {
    // `Object.values` hands out the very objects of `demoPrices`, so `===` finds amalgam. It is
    // archived 120 days ago, well after its creation 400 days ago.
    add("billableItems", {
      ...item,
      sortOrder: index + 1,
      createdAt: on(-400, "10:40"),
      archivedAt: item === demoPrices.amalgam ? on(-120, "12:00") : null,
    });
  }
}
