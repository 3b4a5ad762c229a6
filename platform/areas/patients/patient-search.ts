// Finds patients by parts of their texts, in the whole clinic on every key press. The table `patientTexts` holds the
// texts, folded and indexed. It is made anew at each start, so it always fits the store and the rules of `search-text.ts`.
import { foldName, foldText, readSearch } from "../../../src/data/tables/search-text.ts";
import { addToSql, type Store } from "../../core/store.ts";

/** `glob` uses the index by itself for three letters or more. For one or two it looks through every row. */
const TABLE = `
  drop table if exists patientTexts;
  create virtual table patientTexts using fts5 (
    fullName, fullNameAr, phoneKey, needs, tokenize = 'trigram case_sensitive 1'
  )`;

/** A patient's row has the same rowid here as in `patients`. */
const readTexts = (which: string) => `
  insert or replace into patientTexts (rowid, fullName, fullNameAr, phoneKey, needs)
  select patients.rowid, foldName(fullName), foldName(fullNameAr), phoneKey,
    foldText(dentalConditionCategory) || char(10) || foldText(dentalConditionCategoryAr) || char(10) ||
    foldText(ifnull(chiefComplaint, ''))
  from patients left join baselines on patientId = patients.id
  where ${which}`;

/** Writes nothing where the texts are still the same, because indexing them takes longer than comparing. */
const renewTexts = (patientId: string) => `
  ${readTexts(`id = ${patientId}`)}
  except select rowid, fullName, fullNameAr, phoneKey, needs from patientTexts
  where rowid = (select rowid from patients where id = ${patientId})`;

addToSql("foldName", foldName);
addToSql("foldText", foldText);

/** Triggers keep the texts current, so code that writes patients or history sheets need not think of them. */
export function addPatientSearch(store: Store): void {
  // The connection that writes keeps the table.
  if (store.isReadOnly) return;
  store.transaction(() =>
    store.exec(`
      ${TABLE};
      ${readTexts("true")};
      create temp trigger patientAdded after insert on patients begin ${renewTexts("new.id")}; end;
      create temp trigger patientChanged
        after update of fullName, fullNameAr, phoneKey, dentalConditionCategory, dentalConditionCategoryAr on patients
        begin ${renewTexts("new.id")}; end;
      create temp trigger patientRemoved after delete on patients begin
        delete from patientTexts where rowid = old.rowid;
      end;
      create temp trigger sheetAdded after insert on baselines begin ${renewTexts("new.patientId")}; end;
      create temp trigger sheetChanged after update on baselines begin ${renewTexts("new.patientId")}; end;
    `),
  );
}

/** A condition on a row of `patients`, with the values for its `:names`. */
type Condition = { sql: string; values: Record<string, string> };

const isAmong = (rows: string) => `patients.rowid in (${rows})`;

/** The `glob` pattern for this text anywhere in another. Brackets take away a letter's special meaning. */
const anywhere = (text: string) => `*${text.replace(/[*?[]/g, "[$&]")}*`;

/** Whether one of the names, in either language, has all the typed words. Nothing typed finds everybody. */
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

/** Like `isNamed`, and also true when the phone has the typed number. */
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

/** Whether the condition or the complaint has one of the keywords. `name` tells two of these apart in a query. */
export function needs(name: "filter" | "section", keywords: string[]): Condition {
  const folded = keywords.map((keyword) => foldText(keyword).trim()).filter(Boolean);
  return {
    sql: isAmong(`select patientTexts.rowid from json_each(:${name}) join patientTexts on needs glob value`),
    values: { [name]: JSON.stringify(folded.map(anywhere)) },
  };
}
