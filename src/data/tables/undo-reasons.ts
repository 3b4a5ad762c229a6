// Why a change that the activity log tells of can't be undone. The platform refuses by it, and screens explain it.
import type { ActivityEntry } from "../records/administration.ts";

const MONEY_ENTITIES = [
  "patient_charge",
  "patient_charge_item",
  "patient_payment",
  "patient_payment_allocation",
  "patient_ledger_audit",
];

/** Those with names, titles and descriptions that can be put back. */
const UNDOABLE_ENTITIES = ["clinic_workspace_setup", "staff_profile", "clinic_service"] as const;

export type UndoableEntity = (typeof UNDOABLE_ENTITIES)[number];

/** Whom the clinic lets in, and as what, isn't part of their profile. */
const isAboutAccess = (action: string) => /^staff\.(seat|role|password|content_admin)_/.test(action);

/** Null if the entry itself doesn't rule it out. Then only a later change of the same record can. */
export function whyNotUndoable(entry: Omit<ActivityEntry, "undoable">) {
  const { action, changes, undone, undoOf, entityType } = entry;
  if (MONEY_ENTITIES.includes(entityType ?? "") || /^(charge|payment)\./.test(action)) {
    return "money_never_undoable";
  }
  if (!UNDOABLE_ENTITIES.some((type) => type === entityType) || isAboutAccess(action)) {
    return "not_undoable_entity";
  }
  if (!changes) return "no_structured_change";
  if (undone) return "already_undone";
  return undoOf ? "is_an_undo" : null;
}
