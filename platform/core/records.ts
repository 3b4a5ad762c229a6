// The records of one table as clients know them. Every such table also has the columns `id`, `clinicId` and
// `archivedAt`, and may have more that clients never see.
import type { Platform } from "./platform.ts";
import { notFound } from "./refusal.ts";
import type { SqlValues, Stored } from "./store.ts";

/** What calls of the staff and of patients have in common. */
type Asker = { platform: Platform; who: { clinicId: string }; isRepeated?: boolean };

/** Where a field comes from: its own column, an SQL expression, or null if only some answers add it. */
type Source = true | string | null;
type Fields<Item> = { [Field in keyof Required<Item>]: Source };

export class Records<Item extends { id: string }> {
  readonly table: string;
  /** The record's columns, for hand-written statements. */
  readonly columns: string;

  constructor(table: string, fields: Fields<Item>) {
    this.table = table;
    this.columns = Object.entries<Source>(fields)
      .filter(([, source]) => source !== null)
      .map(([field, source]) => (source === true ? `${table}.${field}` : `${source} as ${field}`))
      .join(", ");
  }

  /** `rest` follows the table's name: joins, conditions, order. It never holds a value from a request. */
  list({ store }: Platform, rest: string, ...values: SqlValues): Item[] {
    return store.all<Item>(`select ${this.columns} from ${this.table} ${rest}`, ...values);
  }

  /** All records of the clinic, oldest first. Archived ones are left out unless the query asks for them. */
  listOfClinic({ platform, who, query }: Asker & { query: URLSearchParams }): Item[] {
    const withArchived = query.get("includeArchived") === "1";
    const rest = "where clinicId = ? and (archivedAt is null or ?) order by createdAt, rowid";
    return this.list(platform, rest, who.clinicId, withArchived);
  }

  /** Finds neither archived records nor those of another clinic. */
  find({ store }: Platform, clinicId: string, id: unknown): Item | undefined {
    return store.get<Item>(
      `select ${this.columns} from ${this.table} where id = ? and clinicId = ? and archivedAt is null`,
      typeof id === "string" ? id : null,
      clinicId,
    );
  }

  /** Like `find`, but refuses when there is no such record. A repeated change also finds one archived since. */
  own({ platform, who, isRepeated = false }: Asker, id: unknown): Item {
    const [item] = this.list(
      platform,
      "where id = ? and clinicId = ? and (archivedAt is null or ?)",
      typeof id === "string" ? id : null,
      who.clinicId,
      isRepeated,
    );
    if (!item) throw notFound();
    return item;
  }

  /** A created record as it is now. Finds archived ones as well, since a repeated request must get its answer. */
  made({ platform: { store } }: Asker, id: string): Item {
    return store.get<Item>(`select ${this.columns} from ${this.table} where id = ?`, id) as Item;
  }

  /** Answers the new record's id. Columns that the row leaves out have their default. */
  add({ platform, who }: Asker, row: Partial<Omit<Item, "id">> & Record<string, Stored>): string {
    const id = crypto.randomUUID();
    platform.store.insert(this.table, { ...row, id, clinicId: who.clinicId });
    return id;
  }

  /** Answers the whole changed record. A repeated request changes nothing. */
  change(asker: Asker, id: string, changes: Partial<Item> & Record<string, Stored>): Item {
    this.own(asker, id);
    if (!asker.isRepeated) asker.platform.store.update(this.table, id, changes);
    return this.made(asker, id);
  }

  /**
   * Takes the record out of every list; it stays for exports and history. Archiving it again is no error: a client that
   * lost the answer repeats the request.
   */
  archive({ platform, who }: Asker, id: string): { ok: true } {
    const found = platform.store.run(
      `update ${this.table} set archivedAt = coalesce(archivedAt, ?) where id = ? and clinicId = ?`,
      platform.clock.iso(),
      id,
      who.clinicId,
    );
    if (found === 0) throw notFound();
    return { ok: true };
  }
}
