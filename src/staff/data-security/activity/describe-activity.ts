// Says in one sentence what an entry of the activity log is about.
import type { ActivityEntry } from "../../../data/records/administration.ts";
import { PAYMENT_METHODS } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import {
  ACTION_WORDS,
  ENTITY_WORDS,
  FIELD_WORDS,
  VALUE_WORDS,
  type Words,
} from "../../../data/tables/activity-words.ts";
import { nameFor } from "../../../data/tables/alert-parts.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { invoicePaymentMethodLabel } from "../../../data/tables/invoice-words.ts";
import { fmtIqd, fmtQty, num } from "../../../data/tables/money.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { ACTIVITY_TEXTS } from "./activity-texts.ts";
import { isolated } from "./isolated-text.tsx";

/** The names of the staff by their ids. */
export type StaffNames = ReadonlyMap<Id, string>;

export type ChangedField = { label: string; before: string; after: string };

/** The sentence has marks around names, for `withIsolated`. */
export function describeActivity(
  entry: ActivityEntry,
  lang: Lang,
  names: StaffNames,
): { sentence: string; fields: ChangedField[] } {
  const texts = ACTIVITY_TEXTS[lang];
  const fields = Object.entries(entry.changes ?? {}).map(([field, { before, after }]) => ({
    label: (FIELD_WORDS as Words)[`${entry.entityType}.${field}`]?.[lang] ?? wordsOf(field),
    before: readable(before, lang, field),
    after: readable(after, lang, field),
  }));
  const [first, ...others] = fields;
  const nameOf = (patient: ActivityEntry["patient"]) =>
    inLanguage(patient?.fullName, patient?.fullNameAr, lang === "ar");
  const asker = nameOf(entry.byPatient);
  // Most patients book for themselves, and nobody needs to read their name twice.
  const patient = nameOf(entry.patient) === asker ? "" : nameOf(entry.patient);
  const named = [personOf(entry, lang, names) || patient, thingOf(entry, lang)].filter(Boolean).map(isolated);
  const about = named.length > 1 ? `${named[0]} (${named[1]})` : (named[0] ?? "");
  const forWhom = about && texts.forTarget(about);
  const action = (...details: string[]) =>
    actionPhrase(entry.action, lang) +
    (details.length > 0 ? ` (${details.join(texts.comma)})` : "") +
    (about && ` — ${about}`);
  let phrase: string;
  if (!first) {
    phrase = action();
  } else if (entry.action.endsWith(".archive")) {
    phrase = action(...fields.map(({ label, before }) => `${label}: ${isolated(before)}`));
  } else if (others.length > 0 && entry.entityType === "clinic_settings") {
    phrase = action();
  } else if (others.length > 0 && about && entry.entityType !== "staff_profile") {
    phrase = action(...fields.map(({ label }) => label));
  } else if (others.length > 0) {
    const entity = entityLabel(entry, lang, names);
    phrase = texts.changedNSettings(fields.length) + (entity && texts.inEntity(entity));
  } else if (entry.action.endsWith(".delete")) {
    phrase = texts.deletedSentence(first.label, isolated(first.before)) + forWhom;
  } else {
    const { label, before, after } = first;
    phrase = texts.changedFieldSentence(isolated(label), isolated(before), isolated(after));
    const isStaff = entry.entityType === "staff_profile";
    phrase += isStaff ? texts.forTarget(entityLabel(entry, lang, names)) : forWhom;
  }
  const actor = entry.byPatient
    ? texts.patientActor(asker && isolated(asker))
    : isolated(entry.actorName ?? texts.systemActor);
  return { sentence: texts.sentence(actor, phrase), fields };
}

const UNDO = "undo.";

export function actionPhrase(action: string, lang: Lang): string {
  if (action.startsWith(UNDO)) {
    return ACTIVITY_TEXTS[lang].undoOfPrefix(actionPhrase(action.slice(UNDO.length), lang));
  }
  // An archive from elsewhere may bring other actions.
  return (ACTION_WORDS as Words)[action]?.[lang] ?? wordsOf(action);
}

function entityLabel(entry: ActivityEntry, lang: Lang, names: StaffNames) {
  const { entityType } = entry;
  if (!entityType) return "";
  const name = personOf(entry, lang, names);
  return isolated(name || (ENTITY_WORDS[entityType]?.[lang] ?? wordsOf(entityType)));
}

/** The colleague whom the entry is about. Those who have left the clinic are known only by what the log has of them. */
function personOf({ entityType, entityId, ref }: ActivityEntry, lang: Lang, names: StaffNames): string {
  if (entityType !== "staff_profile") return "";
  return names.get(entityId ?? "") ?? nameFor(ref ?? "", lang === "ar");
}

/** Whose `ref` is a number or a code. */
const NUMBERED = ["visit", "reservation", "patient_charge", "patient_charge_item", "patient_payment"];

/** The name of what the entry is about, such as a drug. Of a service, only a price or a duration alone doesn't say it. */
function thingOf({ entityType, ref, changes }: ActivityEntry, lang: Lang): string {
  const changed = Object.keys(changes ?? {}).join();
  if (entityType === "clinic_service" && !/^(mins|price_iqd)$/.test(changed)) return "";
  if (entityType === "staff_profile" || NUMBERED.includes(entityType ?? "")) return "";
  return nameFor(ref ?? "", lang === "ar");
}

/** "seat_create" → "seat create" */
const wordsOf = (code: string): string => code.replace(/[._]+/g, " ").trim();

const ID = /^\s*[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}\s*$/i;

/** A value as people read it. An id says nothing to them. */
function readable(value: unknown, lang: Lang, field = ""): string {
  const texts = ACTIVITY_TEXTS[lang];
  const word = VALUE_WORDS[field]?.[String(value)]?.[lang];
  if (word) return word;
  if (typeof value === "boolean") return value ? texts.yes : texts.no;
  if (typeof value === "number") return fmtQty(value, lang === "ar");
  if (typeof value === "object" && value !== null) {
    const parts = Array.isArray(value)
      ? value.map((each) => readable(each, lang))
      : Object.entries(value).map(([name, each]) => `${wordsOf(name)}: ${readable(each, lang)}`);
    return parts.join(texts.comma) || texts.emptyValue;
  }
  const text = String(value ?? texts.emptyValue);
  if (ID.test(text)) return texts.emptyValue;
  if (field === "dentist") return nameFor(text, lang === "ar");
  return alongArrows(lang === "ar" ? moneyInArabic(text) : text);
}

/** The log has sums in English, with how they were paid behind them: "5,000 IQD · cash · 09/03/2025". */
function moneyInArabic(text: string): string {
  const [sum = "", ...rest] = text.split(" · ");
  const [, dinars] = /^(-?[\d,]+) IQD$/.exec(sum) ?? [];
  if (!dinars) return text;
  const [how] = PAYMENT_METHODS.filter((method) => method === rest[0]);
  if (how) rest[0] = invoicePaymentMethodLabel(how, true);
  return [fmtIqd(Number(dinars.replaceAll(",", "")), true), ...rest.map((part) => num("ar", part))].join(
    " · ",
  );
}

/** "Sara → Zainab" runs from left to right in every language: otherwise the arrow would point to who has paid. */
const alongArrows = (text: string): string =>
  text.includes(" → ") ? `\u200e${text.replace(/ [·→] /g, "\u200e$&\u200e")}` : text;
