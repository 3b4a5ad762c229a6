// The one SQLite file that holds everything the platform knows. Statements are prepared once and kept.
import { DatabaseSync, type SQLInputValue, type StatementSync } from "node:sqlite";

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

  all<Row>(sql: string, ...values: SQLInputValue[]): Row[] {
    return this.#statement(sql).all(...values) as Row[];
  }

  get<Row>(sql: string, ...values: SQLInputValue[]): Row | undefined {
    return this.#statement(sql).get(...values) as Row | undefined;
  }

  /** Answers how many rows the statement changed. */
  run(sql: string, ...values: SQLInputValue[]): number {
    return Number(this.#statement(sql).run(...values).changes);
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
      this.#db.exec("ROLLBACK");
      throw error;
    } finally {
      this.#open = false;
    }
  }

  close(): void {
    this.#db.close();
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
