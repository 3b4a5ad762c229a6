// The one SQLite file that holds everything the platform knows. Statements are prepared once and kept.
import { DatabaseSync, type SQLInputValue, type StatementSync } from "node:sqlite";

/** Values for `?` in their order, or one record with a value for each `:name`. */
export type SqlValues = SQLInputValue[] | [Record<string, SQLInputValue>];

export class Store {
  readonly #db: DatabaseSync;
  readonly #statements = new Map<string, StatementSync>();
  #open = false;

  /** `file` may be ":memory:" in tests. */
  constructor(file: string) {
    this.#db = new DatabaseSync(file);
    this.#db.exec("PRAGMA journal_mode = WAL; PRAGMA foreign_keys = ON; PRAGMA busy_timeout = 5000;");
  }

  /** Runs several statements without values, such as the tables of an area. */
  exec(sql: string): void {
    this.#db.exec(sql);
  }

  all<Row>(sql: string, ...values: SqlValues): Row[] {
    return this.#statement(sql).all(...(values as SQLInputValue[])) as Row[];
  }

  get<Row>(sql: string, ...values: SqlValues): Row | undefined {
    return this.#statement(sql).get(...(values as SQLInputValue[])) as Row | undefined;
  }

  /** Answers how many rows the statement changed. */
  run(sql: string, ...values: SqlValues): number {
    return Number(this.#statement(sql).run(...(values as SQLInputValue[])).changes);
  }

  /**
   * All of `work` is stored, or, when it throws, nothing of it. A transaction inside another joins it.
   * `work` must not wait for anything: other requests share the connection.
   */
  transaction<Result>(work: () => Result): Result {
    if (this.#open) return work();
    this.#db.exec("BEGIN IMMEDIATE");
    this.#open = true;
    try {
      const result = work();
      this.#db.exec("COMMIT");
      return result;
    } catch (error) {
      // SQLite has rolled back already when the disk is full.
      if (this.#db.isTransaction) this.#db.exec("ROLLBACK");
      throw error;
    } finally {
      this.#open = false;
    }
  }

  /** Empties every table, in one transaction with `refill`. */
  startAfresh(refill: () => void): void {
    this.transaction(() => {
      this.exec("PRAGMA defer_foreign_keys = ON");
      const tables = this.all<{ name: string }>(
        "select name from sqlite_schema where type = 'table' and name not like 'sqlite_%'",
      );
      for (const { name } of tables) this.exec(`delete from "${name}"`);
      refill();
    });
  }

  close(): void {
    if (this.#db.isOpen) this.#db.close();
  }

  #statement(sql: string): StatementSync {
    let statement = this.#statements.get(sql);
    if (!statement) {
      statement = this.#db.prepare(sql);
      this.#statements.set(sql, statement);
    }
    return statement;
  }
}
