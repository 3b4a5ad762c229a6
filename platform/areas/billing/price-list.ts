// What drugs and materials cost at the clinic. All staff read the list, and the owner writes it.
import { BILLABLE_KINDS, type BillableItem } from "../../../src/data/records/billing.ts";
import { MAX_UNIT_PRICE, PRICE_LIST_TEXTS } from "../../../src/data/tables/price-list-limits.ts";
import {
  bareName,
  oneOf,
  optional,
  orNull,
  readFields,
  readGiven,
  trimmedText,
  wholeNumber,
} from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { owner, type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * The fields that staff get to see. The first test compares a whole item, so naming clinicId or
 * createdAt here as well would break it.
 */
const itemRecords = new Records<BillableItem>("billableItems", {
  id: true,
  kind: true,
  name: true,
  nameAr: true,
  unit: true,
  unitPriceIqd: true,
  sortOrder: true,
  archivedAt: true,
});

export const priceList: Area = {
  name: "price-list",
  tables: `
    create table if not exists billableItems (
      id text primary key, clinicId text not null references clinics (id), kind text not null, name text not null,
      nameAr text not null, unit text not null, unitPriceIqd integer, sortOrder integer not null,
      createdAt text not null, archivedAt text
    );
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    // With includeArchived=1 the second placeholder is true and lets archived rows through. Two
    // items may share a place, since a change can set a taken one; createdAt and then rowid keep
    // their order steady.
    staff.get("/api/staff/billable-items", ({ who, query }) => ({
      items: itemRecords.list(
        platform,
        "where clinicId = ? and (archivedAt is null or ?) order by sortOrder, createdAt, rowid",
        who.clinicId,
        query.get("includeArchived") === "1",
      ),
    }));
    staff.create("/api/staff/billable-items", {
      kind: "billable item",
      may,
      make: addItem,
      read: (call, id) => itemRecords.made(call, id),
    });
    staff.patch("/api/staff/billable-items/:id", changeItem, { may });
    staff.delete("/api/staff/billable-items/:id", (call) => itemRecords.archive(call, call.path.id), { may });
  },
};

/** Everybody but the owner gets a code of its own, for which the screen has words. */
function may(staff: Staff): boolean {
  // It throws instead of answering false, so that the refusal carries the code "denied" with its
  // 403.
  if (!owner(staff)) throw new Refusal(403, "denied");
  return true;
}

/**
 * Shared by adding and changing. A price of null means that none is set, while 0 is a price of its
 * own.
 */
const itemFields = {
  kind: oneOf(...BILLABLE_KINDS),
  name: optional(trimmedText(PRICE_LIST_TEXTS.name), ""),
  nameAr: optional(trimmedText(PRICE_LIST_TEXTS.nameAr), ""),
  unit: optional(trimmedText(PRICE_LIST_TEXTS.unit), ""),
  unitPriceIqd: orNull(wholeNumber(0, MAX_UNIT_PRICE)),
};

/**
 * Limits the place that a change may set. New items continue from the highest place, so one huge
 * value would be passed on to those that follow.
 */
const MAX_PLACE = 1_000_000_000;

function addItem(call: Call<Staff>): string {
  const { platform, who, body } = call;
  const fields = named(readFields(body, itemFields));
  // Archived items keep their places.
  const last = platform.store.get<{ place: number | null }>(
    "select max(sortOrder) as place from billableItems where clinicId = ?",
    who.clinicId,
  );
  // The maximum over no rows is null, so the first item gets place 1. With places 1, 2 and an
  // archived 3, the next one gets 4.
  return itemRecords.add(call, {
    ...fields,
    sortOrder: (last?.place ?? 0) + 1,
    createdAt: platform.clock.iso(),
  });
}

function changeItem(call: Call<Staff, "/api/staff/billable-items/:id">): BillableItem {
  const { id } = call.path;
  const changes = readGiven(call.body, { ...itemFields, sortOrder: wholeNumber(0, MAX_PLACE) });
  // The names are checked as they would be after the change: a stored pair of "" and "شمع" with a
  // change of nameAr to "" is refused, although the change alone doesn't mention the other name.
  const { name, nameAr } = named({ ...itemRecords.own(call, id), ...changes });
  return itemRecords.change(call, id, { ...changes, name, nameAr });
}

/** An item needs a name in one of the languages. */
function named<Item extends Pick<BillableItem, "name" | "nameAr">>(item: Item): Item {
  const [name, nameAr] = [bareName(item.name), bareName(item.nameAr)];
  if (!name && !nameAr) throw badRequest("name");
  return { ...item, name, nameAr };
}
