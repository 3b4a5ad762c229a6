// Undoing an entry of the activity log. It puts back all that the entry tells of, and only while nobody has changed any of
// that again.
import type { ActivityEntry } from "../../../src/data/records/administration.ts";
import type { ActivityField } from "../../../src/data/tables/activity-words.ts";
import { type UndoableEntity, whyNotUndoable } from "../../../src/data/tables/undo-reasons.ts";
import type { Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { refused } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import type { Stored } from "../../core/store.ts";
import { keepBrandVersion } from "../site/brand.ts";
import { journaledNames, renameClinic } from "../site/clinic-name.ts";
import { keepVersions } from "../site/content.ts";
import { contentKinds, journaledService } from "../site/content-kinds.ts";
import { type Changes, journal } from "./activity.ts";
import { journaledProfile } from "./staff.ts";
import type { Staff } from "./staff-access.ts";

type StoredEntry = Omit<ActivityEntry, "undoable" | "lacksNumbers" | "patient" | "byPatient">;
type WholeEntry = StoredEntry & { isWhole: boolean; inPortalOf: string | null };

export const entryRecords = new Records<WholeEntry>("activity", {
  id: true,
  at: true,
  action: true,
  actorName: true,
  entityType: true,
  entityId: true,
  ref: true,
  changes: true,
  undone: true,
  undoOf: true,
  impersonatedByEmail: true,
  isWhole: true,
  inPortalOf: true,
});

type Undoable = {
  table: string;
  /** The clinic's column, where it isn't called `clinicId`. */
  clinic?: string;
  /** By their names in the log. */
  columns: Record<string, string>;
  /** Where more changes than these columns. */
  write?: (call: Call<Staff>, id: string, values: Values) => void;
};

type Values = Record<string, Stored>;

const rename: Undoable["write"] = (call, clinicId, names) =>
  keepBrandVersion(call, () => renameClinic(call.platform, clinicId, names));

const changeService: Undoable["write"] = (call, id, values) =>
  keepVersions(call, contentKinds.services, id, () => call.platform.store.update("siteServices", id, values));

const undoable: Record<UndoableEntity, Undoable> = {
  clinic_workspace_setup: { table: "clinics", clinic: "id", columns: journaledNames, write: rename },
  staff_profile: { table: "seats", columns: journaledProfile },
  clinic_service: { table: "siteServices", columns: journaledService, write: changeService },
};

/** The present values of the entries' records, by the record's id and the field's name in the log. */
type Present = Map<string, Record<string, unknown>>;

/** Reads each table once, however many entries there are. */
function readPresent({ store }: Platform, clinicId: string, entries: StoredEntry[]): Present {
  const present: Present = new Map();
  for (const [type, { table, clinic = "clinicId", columns }] of Object.entries(undoable)) {
    const ids = entries.filter(({ entityType }) => entityType === type).map(({ entityId }) => entityId);
    if (ids.length === 0) continue;
    const fields = Object.entries(columns).map(([field, column]) => `${column} as ${field}`);
    const rows = store.all<{ id: string }>(
      `select id, ${fields.join(", ")} from ${table}
       where ${clinic} = ? and id in (select value from json_each(?))`,
      clinicId,
      JSON.stringify(ids),
    );
    for (const { id, ...values } of rows) present.set(id, values);
  }
  return present;
}

/**
 * Whether the record has the values from before the change, or those from after it. An entry that came back with an
 * archive may hold anything, so it must name a record of this clinic and have storable values on both sides.
 */
function holds({ entityId, changes }: StoredEntry, present: Present, side: "before" | "after"): boolean {
  const values = present.get(entityId ?? "");
  if (!values) return false;
  return Object.entries(changes ?? {}).every(
    ([field, { before, after }]) =>
      isStorable(field, before) &&
      isStorable(field, after) &&
      values[field] === (side === "before" ? before : after),
  );
}

const isCount = (value: unknown) => Number.isSafeInteger(value) && Number(value) >= 0;

/** All but a service's numbers are texts. A service may have no price. */
function isStorable(field: string, value: unknown): boolean {
  if (field === "price_iqd") return value === null || isCount(value);
  return field === "mins" ? isCount(value) : typeof value === "string";
}

/** Why the entry can't be undone; null if it can. */
const whyNot = (entry: StoredEntry, present: Present): string | null =>
  whyNotUndoable(entry) ?? (holds(entry, present, "after") ? null : "value_changed_since");

export function withUndoable(platform: Platform, clinicId: string, entries: WholeEntry[]) {
  const present = readPresent(platform, clinicId, entries);
  return entries.map(({ isWhole, ...entry }) => ({
    ...entry,
    undoable: whyNot(entry, present) === null,
    ...(!isWhole && entry.entityType === "clinic_service" && { lacksNumbers: true }),
  }));
}

export function undoEntry(call: Call<Staff, "/api/staff/activity/:id/undo">): { ok: true } {
  const { platform, who, path } = call;
  if (!who.isOwner) throw refused(403, "denied");
  const [entry] = entryRecords.list(platform, "where id = ? and clinicId = ?", path.id, who.clinicId);
  if (!entry) throw refused(404, "not_found");
  const present = readPresent(platform, who.clinicId, [entry]);
  const reason = whyNot(entry, present);
  // Undone before, and still so: the client lost the answer and asks again.
  if (reason === "already_undone" && holds(entry, present, "before")) return { ok: true };
  if (reason) throw refused(409, reason);
  putBack(call, entry);
  return { ok: true };
}

function putBack(call: Call<Staff>, entry: StoredEntry): void {
  const { platform, who } = call;
  const { id, action, entityType, entityId, ref, changes } = entry;
  const { table, columns, write } = undoable[entityType as UndoableEntity];
  const values: Values = {};
  const reversed: Changes = {};
  for (const [field, { before, after }] of Object.entries(changes ?? {})) {
    values[columns[field] as string] = before as Stored;
    reversed[field as ActivityField] = { before: after, after: before };
  }
  if (write) write(call, entityId as string, values);
  else platform.store.update(table, entityId as string, values);
  platform.store.update("activity", id, { undone: true });
  journal(platform, who.clinicId, who, {
    action: `undo.${action}`,
    entityType,
    entityId,
    ref,
    changes: reversed,
    undoOf: id,
  });
}
