// Finds patients by parts of their texts, among all of a clinic's on every key press. The index is made anew at each
// start and ends with the connection, so that it always fits the store and the rules of `foldText`.
import { foldText, readSearch } from "../../src/data/tables/search-text.ts";
import type { Platform } from "../core/platform.ts";

/**
 * `patientTexts` has the row numbers of `patients` and finds three or more letters in a row at once. Whoever writes a
 * patient's texts need not think of it: the triggers note who has to be read again.
 */
export const searchTables = `
  create virtual table if not exists temp.patientTexts using fts5 (
    names, phone, conditions, tokenize = 'trigram case_sensitive 1'
  );
  create temp table if not exists unreadPatients (patient integer primary key);
  create temp trigger if not exists patientIsNew after insert on patients begin
    insert or ignore into unreadPatients values (new.rowid);
  end;
  create temp trigger if not exists patientHasChanged
  after update of fullName, fullNameAr, phoneKey, dentalConditionCategory, dentalConditionCategoryAr on patients begin
    insert or ignore into unreadPatients values (new.rowid);
  end;
  create temp trigger if not exists complaintIsNew after insert on baselines begin
    insert or ignore into unreadPatients select rowid from patients where id = new.patientId;
  end;
  insert or ignore into unreadPatients select rowid from patients;
`;

/** Stands before each number in the index, so that its first digit alone is already found with it. */
const PHONE_START = "++";

/** A condition on the table `patients`. `sql` takes the mark at which the statement gets `value`: "?" or ":name". */
export type Condition = { sql: (mark: string) => string; value: string };

/** What somebody types into a search: a part of the name in either language, or of the phone number. */
export function hasNameOrPhone(platform: Platform, typed: string): Condition {
  const { name, phone } = readSearch(typed);
  const numbers = phone ? [phone.part, PHONE_START + phone.beginning] : [];
  return hasText(platform, "names", [name], numbers);
}

/**
 * One of the texts, anywhere in what the patient's names, or his complaint and condition, say; or one of the numbers in
 * his phone.
 */
export function hasText(
  platform: Platform,
  column: "names" | "conditions",
  texts: string[],
  numbers: string[] = [],
): Condition {
  readTexts(platform);
  const folded = texts.map((text) => foldText(text).trim());
  const isShort = (text: string) => [...text].length < 3;
  const indexed = [
    ...folded.filter((text) => !isShort(text)).map((text) => `${column} : ${quoted(text)}`),
    ...numbers.map((number) => `phone : ${quoted(number)}`),
  ];
  return {
    // The index doesn't know one or two letters: these are looked for in all texts.
    sql: (mark) => `patients.rowid in (
      with asked as (select ${mark} as texts)
      select patientTexts.rowid from asked cross join patientTexts on patientTexts match texts ->> 'indexed'
      union all
      select patientTexts.rowid from asked cross join json_each(texts, '$.short') cross join patientTexts
        on instr(${column}, value)
    )`,
    value: JSON.stringify({ indexed: indexed.join(" OR ") || NOTHING, short: folded.filter(isShort) }),
  };
}

/** In quotation marks nothing has a meaning of its own for the index. */
const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`;

const NOTHING = quoted("");

type Texts = Record<"fullName" | "fullNameAr" | "condition" | "conditionAr", string> & {
  patient: number;
  phoneKey: string | null;
  chiefComplaint: string | null;
};

/** Brings the index up to date. */
export function readTexts({ store }: Platform): void {
  const unread = store.all<Texts>(
    `select patient, fullName, fullNameAr, phoneKey, dentalConditionCategory as condition,
       dentalConditionCategoryAr as conditionAr, chiefComplaint
     from unreadPatients join patients on patients.rowid = patient left join baselines on patientId = patients.id`,
  );
  if (unread.length === 0) return;
  for (const { patient, phoneKey, ...texts } of unread) {
    store.run(
      "insert or replace into patientTexts (rowid, names, phone, conditions) values (?, ?, ?, ?)",
      patient,
      inLines(texts.fullName, texts.fullNameAr),
      phoneKey && PHONE_START + phoneKey,
      inLines(texts.condition, texts.conditionAr, texts.chiefComplaint ?? ""),
    );
  }
  store.run("delete from unreadPatients");
}

/** Nothing that is looked for goes over the end of a line. */
const inLines = (...texts: string[]) => texts.map(foldText).join("\n");
