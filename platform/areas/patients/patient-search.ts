// Finds patients by parts of their texts, among all of a clinic's on every key press. The texts stand in the table
// `patientTexts`, folded and indexed. It ends with the connection and is filled anew at each start, so that it always
// fits the store and the rules of `search-text.ts`.
import { foldName, foldText, readSearch } from "../../../src/data/tables/search-text.ts";
import type { Store } from "../../core/store.ts";

/**
 * The index knows where three letters follow one another, and `glob` uses it by itself. One or two letters are looked
 * for in every row.
 */
const TABLE = `
  create virtual table temp.patientTexts using fts5 (
    fullName, fullNameAr, phoneKey, needs, tokenize = 'trigram case_sensitive 1'
  )`;

/** Each row has the number of the patient's own. */
const readTexts = (which: string) => `
  insert or replace into patientTexts (rowid, fullName, fullNameAr, phoneKey, needs)
  select patients.rowid, foldName(fullName), foldName(fullNameAr), phoneKey,
    foldText(dentalConditionCategory) || char(10) || foldText(dentalConditionCategoryAr) || char(10) ||
    foldText(ifnull(chiefComplaint, ''))
  from patients left join baselines on patientId = patients.id
  where ${which}`;

/** The triggers keep the texts current, so that whoever writes patients or history sheets need not think of them. */
export function addPatientSearch(store: Store): void {
  store.addFunction("foldName", foldName);
  store.addFunction("foldText", foldText);
  store.exec(`
    ${TABLE};
    ${readTexts("true")};
    create temp trigger patientAdded after insert on patients begin ${readTexts("id = new.id")}; end;
    create temp trigger patientChanged after update on patients begin ${readTexts("id = new.id")}; end;
    create temp trigger sheetAdded after insert on baselines begin ${readTexts("id = new.patientId")}; end;
    create temp trigger sheetChanged after update on baselines begin ${readTexts("id = new.patientId")}; end;
  `);
}

/** A condition on a row of `patients`, and the values that it names. */
type Condition = { sql: string; values: Record<string, string> };

const isAmong = (rows: string) => `patients.rowid in (${rows})`;

/** `glob` for a text anywhere in another one. In brackets a letter has no meaning of its own. */
const anywhere = (text: string) => `*${text.replace(/[*?[]/g, "[$&]")}*`;

/** Whether one of the names, in either language, has all words of what was typed. Nothing typed fits everybody. */
export function isNamed(typed: string): Condition {
  const { words } = readSearch(typed);
  if (words.length === 0) return { sql: "true", values: {} };
  const allIn = (name: string) => words.map((_, n) => `${name} glob :word${n}`).join(" and ");
  return {
    sql: isAmong(`
      select rowid from patientTexts where ${allIn("fullName")} union
      select rowid from patientTexts where ${allIn("fullNameAr")}`),
    values: Object.fromEntries(words.map((word, n) => [`word${n}`, anywhere(word)])),
  };
}

/** The same, or the phone has the number that was typed. */
export function isFound(typed: string): Condition {
  const named = isNamed(typed);
  const { phone } = readSearch(typed);
  if (!phone) return named;
  const hasNumber = isAmong(`
    select rowid from patientTexts where phoneKey glob :number union
    select rowid from patientTexts where phoneKey glob :firstDigits`);
  return {
    sql: `(${named.sql} or ${hasNumber})`,
    values: { ...named.values, number: anywhere(phone.part), firstDigits: `${phone.beginning}*` },
  };
}

/** Whether the condition or the complaint has one of the keywords. `name` tells two such conditions apart. */
export function needs(name: "filter" | "section", keywords: string[]): Condition {
  const folded = keywords.map((keyword) => foldText(keyword).trim()).filter(Boolean);
  return {
    sql: isAmong(`select patientTexts.rowid from json_each(:${name}) join patientTexts on needs glob value`),
    values: { [name]: JSON.stringify(folded.map(anywhere)) },
  };
}
