// Treatment rooms, the day schedule, stock and what was used of it.
import type { ClinicRoom, ScheduleEntry } from "../../records/rooms.ts";
import type { DayKey, Id } from "../../records/session.ts";
import type {
  InventoryItem,
  InventoryUsageDecision,
  InventoryUsageEvent,
  UsageAction,
} from "../../records/stock.ts";
import { statusOf } from "../../requests/request-errors.ts";
import type { Seen } from "../../seen.ts";
import { type ClientRef, noBody, noBodyStrict, plain } from "./method.ts";

/**
 * Only `kind` and `startsAt` must be given; `id` and `archivedAt` can't be set from here at all.
 * `updateScheduleEntry` wraps this type in `Partial`, so a change may leave out those two as well.
 */
export type NewScheduleEntry = Pick<ScheduleEntry, "kind" | "startsAt"> &
  Partial<Omit<ScheduleEntry, "id" | "kind" | "startsAt" | "archivedAt">>;

/**
 * `NewStockItem` and the changes of `updateInventoryItem` both draw on this, so a field added to
 * `InventoryItem` can be set in both unless it is left out here.
 */
export type StockItemFields = Omit<InventoryItem, "id" | "archivedAt">;
/**
 * `Partial` names `name` and `quantity` again as optional, but the intersection keeps them
 * required.
 */
export type NewStockItem = Pick<StockItemFields, "name" | "quantity"> & Partial<StockItemFields> & ClientRef;

export type StockUse = Pick<InventoryUsageEvent, "itemId" | "units"> &
  Partial<Pick<InventoryUsageEvent, "itemName" | "patientId" | "note">> &
  ClientRef;

/**
 * One tuple for `decideUsage` and its wrapper, so the wrapper can spread its arguments on. The
 * order counts, because `body` reads them by position.
 */
type Decision = [id: Id, action: UsageAction, clientRef?: string];

/**
 * Stays outside the exported object: callers get only `decideInventoryUsage`, which gives a 409
 * its own error.
 */
const decideUsage = plain<Decision, InventoryUsageDecision>("PATCH", "/inventory/usage/{id}", {
  // The id has its place in the path, so the body leaves it out: ("u1", action, "r1") gives {
  // action, clientRef: "r1" }.
  body: (_id, action, clientRef) => ({ action, clientRef }),
});

/**
 * Lists of rooms, stock and usage arrive inside an object, and `pick` takes the array out.
 * `listScheduleEntries` has no `pick`, since its callers get the time zone beside the entries.
 */
export const roomAndStockMethods = {
  listClinicRooms: plain<[includeArchived?: boolean], ClinicRoom[]>(
    "GET",
    (includeArchived) => `/clinic-rooms${includeArchived ? "?includeArchived=1" : ""}`,
    { pick: ({ rooms }) => rooms },
  ),
  addClinicRoom: plain<[fields: Pick<ClinicRoom, "name">], ClinicRoom>("POST", "/clinic-rooms"),
  updateClinicRoom: plain<[id: Id, changes: Partial<Pick<ClinicRoom, "name" | "nameAr">>], ClinicRoom>(
    "PATCH",
    "/clinic-rooms/{id}",
  ),
  archiveClinicRoom: noBodyStrict<[id: Id]>("DELETE", "/clinic-rooms/{id}"),

  listScheduleEntries: plain<[day: DayKey], { entries: ScheduleEntry[]; timezone: string }>(
    "GET",
    "/schedule-entries?day={day}",
  ),
  addScheduleEntry: plain<[fields: NewScheduleEntry], ScheduleEntry>("POST", "/schedule-entries"),
  updateScheduleEntry: plain<[id: Id, changes: Partial<NewScheduleEntry>], ScheduleEntry>(
    "PATCH",
    "/schedule-entries/{id}",
  ),
  archiveScheduleEntry: noBodyStrict<[id: Id]>("DELETE", "/schedule-entries/{id}"),

  listInventoryItems: plain<[includeArchived?: boolean], InventoryItem[]>(
    "GET",
    (includeArchived) => `/inventory${includeArchived ? "?includeArchived=1" : ""}`,
    { pick: ({ items }) => items },
  ),
  addInventoryItem: plain<[fields: NewStockItem], InventoryItem>("POST", "/inventory"),
  updateInventoryItem: plain<
    [id: Id, changes: Partial<StockItemFields> & Seen<StockItemFields>],
    InventoryItem
  >("PATCH", "/inventory/{id}"),
  archiveInventoryItem: noBody<[id: Id]>("DELETE", "/inventory/{id}"),

  /** The reports that wait for a decision, or all. */
  listInventoryUsage: plain<[status?: "pending" | "all"], InventoryUsageEvent[]>(
    "GET",
    (status) => `/inventory/usage${status === "all" ? "?status=all" : ""}`,
    { pick: ({ events }) => events },
  ),
  reportInventoryUsage: plain<[use: StockUse], InventoryUsageEvent>("POST", "/inventory/usage"),
  /**
   * Fails with "already-handled" when a colleague was faster. Made again with the same `clientRef`, it answers what was
   * decided the first time.
   */
  async decideInventoryUsage(...decision: Decision): Promise<InventoryUsageDecision> {
    try {
      // Without `await` the promise would leave the `try` before it fails, and the `catch` would
      // never see the 409.
      return await decideUsage(...decision);
    } catch (error) {
      // The new error has only its message to be known by. Any other failure is thrown on as the
      // same object, so its status can still be read.
      throw statusOf(error) === 409 ? new Error("already-handled") : error;
    }
  },
};
