/*
 * Overrides a field or two of an entry that can be undone, and checks which reason whyNotUndoable
 * then gives.
 */
import { expect, test } from "vitest";
import type { ActivityEntry } from "../records/administration.ts";
import { whyNotUndoable } from "./undo-reasons.ts";

const ENTRY = {
  ...{ id: "1", at: "2025-03-09T21:05:00Z", action: "workspace.rename", actorName: "Zainab", ref: null },
  ...{ entityType: "clinic_workspace_setup", entityId: null, changes: {}, undone: false, undoOf: null },
  impersonatedByEmail: null,
};

// Some rows meet two reasons at once and fix which one wins: "already_undone" comes before
// "is_an_undo", and the kind of entity is judged before missing changes. The last row has an
// undoable entity and is ruled out by its action alone.
test.each<[Partial<ActivityEntry>, string | null]>([
  [{}, null],
  [{ action: "payment.create" }, "money_never_undoable"],
  [{ action: "ledger.fix", entityType: "patient_ledger_audit" }, "money_never_undoable"],
  [{ changes: null }, "no_structured_change"],
  [{ undone: true, undoOf: "2" }, "already_undone"],
  [{ undoOf: "2" }, "is_an_undo"],
  [{ entityType: "site_brand" }, "not_undoable_entity"],
  [{ entityType: "patient_file", changes: null }, "not_undoable_entity"],
  [{ action: "staff.role_change", entityType: "staff_profile" }, "not_undoable_entity"],
])("%j can't be undone because of %s", (entry, reason) => {
  expect(whyNotUndoable({ ...ENTRY, ...entry })).toBe(reason);
});
