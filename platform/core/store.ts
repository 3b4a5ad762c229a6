// The one SQLite file that holds everything the platform knows. Statements are prepared once and kept.
// A column declared `boolean` is read as true or false, one declared `json` as the value that was written.
import { join } from "node:path";
import { DatabaseSync, type SQLInputValue, type StatementSync } from "node:sqlite";

export type SqlValue = SQLInputValue | boolean;

/** A value to write into a column. Lists and objects go into columns declared `json`. */
export type Stored = SqlValue | undefined | readonly unknown[] | object;

/** Values for `?` in their order, or one record with a value for each `:name`. */
export type SqlValues = SqlValue[] | [Record<string, SqlValue>];

/** For `in`. Only for values that stand in the code. */
export const sqlList = (values: readonly string[]): string => `('${values.join("', '")}')`;

export const storeFile = (dataFolder: string) => join(dataFolder, "tavrin.sqlite");

/** With those that SQLite keeps beside it while somebody uses it. */
export const storeFiles = (dataFolder: string) =>
  ["", "-wal", "-shm"].map((end) => storeFile(dataFolder) + end);

const readers: Record<string, (stored: unknown) => unknown> = {
  boolean: (stored) => stored === 1,
  json: (stored) => JSON.parse(String(stored)),
};

type Statement = {
  /** Gives rows as lists of values. Making the objects ourselves is many times faster for thousands of rows. */
  sql: StatementSync;
  columns: {
    name: string;
    /** Turns the stored value into the one that is read, where the two differ. */
    read?: (stored: unknown) => unknown;
  }[];
  /**
   * A row without values, of which all rows are copies. JSON.parse gives it a fixed shape. An object that gets more than a
   * dozen columns one by one has none, and is written as JSON several times more slowly.
   */
  blank: Record<string, unknown>;
};

type SqlFunction = (...texts: string[]) => string | null;
const functions = new Map<string, SqlFunction>();

/**
 * Lets the statements of every store call `name(text)`, or with as many texts as `answer` takes. To be called while a file is
 * loaded, because a start reads records before there are routes.
 */
export const addToSql = (name: string, answer: SqlFunction): void => void functions.set(name, answer);

export class Store {
  readonly #db: DatabaseSync;
  readonly #statements = new Map<string, Statement>();
  readonly isReadOnly: boolean;
  #open = false;
  #afterwards: (() => void)[] = [];
  #inAnyCase: (() => void)[] = [];

  readonly #beforeCommit: () => void;

  /** `file` may be ":memory:" in tests. When `beforeCommit` fails, nothing of the transaction is stored. */
  constructor(file: string, { readOnly = false, beforeCommit = () => {} } = {}) {
    this.isReadOnly = readOnly;
    this.#beforeCommit = beforeCommit;
    // Waits when another process, such as `npm run code`, is at the same file.
    this.#db = new DatabaseSync(file, { timeout: 5000, readOnly });
    // With `synchronous = FULL` all that was committed is still there after a power cut.
    const settings = "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON;";
    if (!readOnly) this.#db.exec(settings);
    // Up to 64 MB of the file stay in memory. Sums over all visits of a large clinic take twice as long otherwise.
    this.#db.exec("PRAGMA cache_size = -65536;");
    for (const [name, answer] of functions) this.addFunction(name, answer);
  }

  /** Runs several statements without values. */
  exec(sql: string): void {
    this.#db.exec(sql);
  }

  addFunction(name: string, answer: SqlFunction): void {
    const settings = { deterministic: true, varargs: true };
    this.#db.function(name, settings, (...texts) => answer(...texts.map(String)));
  }

  /**
   * Makes tables and indexes where they are missing (`create … if not exists`). A table that an earlier version of
   * the platform made gets the columns that were added since; these need a default or have to allow null. An index
   * that has changed since is made anew.
   */
  define(tables: string): void {
    using wanted = new DatabaseSync(":memory:");
    wanted.exec(tables);
    for (const { name: table } of wanted.prepare(TABLES).all() as { name: string }[]) {
      const present = this.all<Column>(COLUMNS, table).map((column) => column.name);
      if (present.length === 0) continue;
      for (const { name, type, notnull, dflt_value } of wanted.prepare(COLUMNS).all(table) as Column[]) {
        if (present.includes(name)) continue;
        const rule = `${notnull ? "not null" : ""} ${dflt_value === null ? "" : `default ${dflt_value}`}`;
        this.exec(`alter table "${table}" add column "${name}" ${type} ${rule}`);
      }
    }
    for (const { name, sql } of wanted.prepare(INDEXES).all() as Index[]) {
      const present = this.get<Index>(`${INDEXES} and name = ?`, name);
      if (present && present.sql !== sql) this.exec(`drop index "${name}"`);
    }
    this.exec(tables);
  }

  all<Row>(sql: string, ...values: SqlValues): Row[] {
    const statement = this.#statement(sql);
    return statement.sql.all(...(values as SQLInputValue[])).map((row) => readRow<Row>(row, statement));
  }

  get<Row>(sql: string, ...values: SqlValues): Row | undefined {
    const statement = this.#statement(sql);
    const row = statement.sql.get(...(values as SQLInputValue[]));
    return row && readRow<Row>(row, statement);
  }

  /** Reads row by row, for results too large to hold in memory. The same statement must not run meanwhile. */
  *each<Row>(sql: string, ...values: SqlValues): Generator<Row, undefined> {
    const statement = this.#statement(sql);
    for (const row of statement.sql.iterate(...(values as SQLInputValue[]))) {
      yield readRow<Row>(row, statement);
    }
  }

  /** Answers how many rows the statement changed. */
  run(sql: string, ...values: SqlValues): number {
    return Number(this.#statement(sql).sql.run(...(values as SQLInputValue[])).changes);
  }

  /** Adds a row with these columns. Their names must never come from a request. */
  insert(table: string, row: Record<string, Stored>): void {
    const values = storedValues(row);
    const names = Object.keys(values);
    this.run(
      `insert into ${table} (${names.join(", ")}) values (${names.map((name) => `:${name}`).join(", ")})`,
      values,
    );
  }

  /** Changes columns of the row with this id. Their names must never come from a request. */
  update(table: string, id: string, changes: Record<string, Stored>): void {
    const values = storedValues(changes);
    const names = Object.keys(values);
    if (names.length === 0) return;
    this.run(
      `update ${table} set ${names.map((name) => `${name} = :${name}`).join(", ")} where id = :rowId`,
      {
        ...values,
        rowId: id,
      },
    );
  }

  /**
   * All of `work` is stored, or, when it throws, nothing of it. A transaction inside another joins it.
   * `work` must not wait for anything: other requests share the connection.
   */
  transaction<Result>(work: () => Result): Result {
    if (this.#open) return work();
    this.#db.exec(this.isReadOnly ? "BEGIN" : "BEGIN IMMEDIATE");
    this.#open = true;
    this.#afterwards = [];
    this.#inAnyCase = [];
    let result: Result;
    try {
      result = work();
      this.#beforeCommit();
      this.#db.exec("COMMIT");
    } catch (error) {
      // When the disk is full, SQLite has already rolled back.
      if (this.#db.isTransaction) this.#db.exec("ROLLBACK");
      for (const work of this.#inAnyCase) work();
      throw error;
    } finally {
      this.#open = false;
    }
    for (const work of this.#afterwards) work();
    return result;
  }

  /** All that `work` reads is as it was at one moment. Others may write meanwhile, over connections of their own. */
  snapshot(work: () => void): void {
    this.#db.exec("BEGIN");
    try {
      work();
    } finally {
      this.#db.exec("ROLLBACK");
    }
  }

  /** For work that can't be undone: runs once the present transaction is stored, and not at all if it fails. */
  afterwards(work: () => void): void {
    if (this.#open) this.#afterwards.push(work);
    else work();
  }

  /** For notes of what has happened to a file: they are stored now, and again if the present transaction fails. */
  storeInAnyCase(work: () => void): void {
    work();
    if (this.#open) this.#inAnyCase.push(work);
  }

  /**
   * SQLite chooses between indexes by how many rows they lead to. This looks at tables that have grown or shrunk a lot
   * since the last time, and only at some of the rows of a large one.
   */
  refreshStatistics(): void {
    this.#db.exec("PRAGMA analysis_limit = 10000; PRAGMA optimize = 0x10002;");
  }

  /** The size of everything in it. */
  bytes(): number {
    const size = "select page_count * page_size as bytes from pragma_page_count, pragma_page_size";
    return this.get<{ bytes: number }>(size)?.bytes ?? 0;
  }

  /** Empties every table, in one transaction with `refill`. */
  startAfresh(refill: () => void): void {
    this.transaction(() => {
      this.exec("PRAGMA defer_foreign_keys = ON");
      for (const { name } of this.all<{ name: string }>(TABLES)) this.exec(`delete from "${name}"`);
      refill();
    });
  }

  close(): void {
    if (this.#db.isOpen) this.#db.close();
  }

  #statement(text: string): Statement {
    let statement = this.#statements.get(text);
    if (!statement) {
      const sql = this.#db.prepare(text);
      sql.setReturnArrays(true);
      const columns = sql
        .columns()
        .map(({ name, type }) => ({ name, read: readers[type?.toLowerCase() ?? ""] }));
      const names = columns.map(({ name }) => [name, null]);
      statement = { sql, columns, blank: JSON.parse(JSON.stringify(Object.fromEntries(names))) };
      this.#statements.set(text, statement);
    }
    return statement;
  }
}

/** Without those that search tables keep for themselves. */
const TABLES = `
  select name from pragma_table_list
  where schema = 'main' and type in ('table', 'virtual') and name not like 'sqlite_%'`;

const INDEXES = "select name, sql from sqlite_schema where type = 'index' and sql is not null";
type Index = { name: string; sql: string };

const COLUMNS = 'select name, type, "notnull", dflt_value from pragma_table_info(?)';
type Column = { name: string; type: string; notnull: number; dflt_value: string | null };

/** Without the columns that are undefined. */
function storedValues(row: Record<string, Stored>): Record<string, SqlValue> {
  const values: Record<string, SqlValue> = {};
  for (const [name, value] of Object.entries(row)) {
    if (value === undefined) continue;
    const isJson = typeof value === "object" && value !== null && !ArrayBuffer.isView(value);
    values[name] = isJson ? JSON.stringify(value) : (value as SqlValue);
  }
  return values;
}

function readRow<Row>(values: unknown, { columns, blank }: Statement): Row {
  const row = { ...blank };
  for (const [index, { name, read }] of columns.entries()) {
    const stored = (values as unknown[])[index];
    row[name] = read && stored !== null ? read(stored) : stored;
  }
  return row as Row;
}
