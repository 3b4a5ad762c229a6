// Says in one sentence what an entry of the activity log is about, and why it can't be undone.
import type { ActivityEntry } from "../../data/records/administration.ts";
import type { Id } from "../../data/records/session.ts";
import { type ActivityTexts, textFor } from "./activity-texts.ts";
import { isolated } from "./isolated-text.tsx";

/** The names of the staff by their ids. */
export type StaffNames = ReadonlyMap<Id, string>;

export type ChangedField = { label: string; before: string; after: string };

/** The sentence has marks around names, for `withIsolated`. */
export function describeActivity(
  entry: ActivityEntry,
  texts: ActivityTexts,
  names: StaffNames,
): { sentence: string; fields: ChangedField[] } {
  const fields = Object.entries(entry.changes ?? {}).map(([field, { before, after }]) => ({
    label: textFor(texts.fieldLabels, `${entry.entityType}.${field}`) ?? wordsOf(field),
    before: readable(before, texts),
    after: readable(after, texts),
  }));
  const [first, ...others] = fields;
  const entity = entityLabel(entry, texts, names);
  let phrase: string;
  if (!first) phrase = actionPhrase(entry.action, texts);
  else if (others.length > 0) {
    phrase = texts.changedNSettings(fields.length) + (entity && texts.inEntity(entity));
  } else if (entry.action.endsWith(".delete")) {
    phrase = texts.deletedSentence(first.label, isolated(first.before));
  } else {
    const { label, before, after } = first;
    phrase = texts.changedFieldSentence(isolated(label), isolated(before), isolated(after));
    if (entry.entityType === "staff_profile") phrase += texts.forTarget(entity);
  }
  return { sentence: texts.sentence(isolated(entry.actorName ?? texts.systemActor), phrase), fields };
}

const UNDO = "undo.";

export function actionPhrase(action: string, texts: ActivityTexts): string {
  if (action.startsWith(UNDO)) return texts.undoOfPrefix(actionPhrase(action.slice(UNDO.length), texts));
  return textFor(texts.actionPhrases, action) ?? wordsOf(action);
}

function entityLabel({ entityType, entityId }: ActivityEntry, texts: ActivityTexts, names: StaffNames) {
  if (!entityType) return "";
  const name = entityType === "staff_profile" && names.get(entityId ?? "");
  return isolated(name || (textFor(texts.entityLabels, entityType) ?? wordsOf(entityType)));
}

/** "seat_create" → "seat create" */
const wordsOf = (code: string): string => code.replace(/[._]+/g, " ").trim();

const ID = /^\s*[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}\s*$/i;

/** A value as people read it. An id says nothing to them. */
function readable(value: unknown, texts: ActivityTexts): string {
  if (typeof value === "boolean") return value ? texts.yes : texts.no;
  if (typeof value === "object" && value !== null) {
    const parts = Array.isArray(value)
      ? value.map((each) => readable(each, texts))
      : Object.entries(value).map(([name, each]) => `${wordsOf(name)}: ${readable(each, texts)}`);
    return parts.join(texts.comma) || texts.emptyValue;
  }
  const text = String(value ?? texts.emptyValue);
  return ID.test(text) ? texts.emptyValue : alongArrows(text);
}

/** "Sara → Zainab" runs from left to right in every language: otherwise the arrow would point to who has paid. */
const alongArrows = (text: string): string =>
  text.includes(" → ") ? `\u200e${text.replace(/ [·→] /g, "\u200e$&\u200e")}` : text;

const MONEY_ENTITIES = [
  "patient_charge",
  "patient_charge_item",
  "patient_payment",
  "patient_payment_allocation",
  "patient_ledger_audit",
];

/** Entities whose fields can be set back. */
const UNDOABLE_ENTITIES = ["clinic_workspace_setup", "staff_profile", "clinic_service"];

/** Null if the entry can be undone. */
export function whyNotUndoable(entry: ActivityEntry): keyof ActivityTexts["undoReasons"] | null {
  const { undoable, action, changes, undone, undoOf } = entry;
  const entityType = entry.entityType ?? "";
  if (undoable) return null;
  if (MONEY_ENTITIES.includes(entityType) || /^(charge|payment)\./.test(action))
    return "money_never_undoable";
  if (!changes) return "no_structured_change";
  if (undone) return "already_undone";
  if (undoOf) return "is_an_undo";
  return UNDOABLE_ENTITIES.includes(entityType) ? "value_changed_since" : "not_undoable_entity";
}
