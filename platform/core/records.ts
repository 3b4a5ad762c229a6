// The records of one table as clients know them. Every such table has the columns `id`, `clinicId` and
// `archivedAt` beside those of the record, and may have more that never leave the house.
import type { Platform } from "./platform.ts";
import { notFound } from "./refusal.ts";
import type { SqlValues, Stored } from "./store.ts";

/** Who asks, and where: what a call of the staff or of a patient has. */
type Asker = { platform: Platform; who: { clinicId: string } };

export class Records<Item extends { id: string }> {
  readonly table: string;
  /** For statements of one's own. */
  readonly columns: string;

  constructor(table: string, fields: (keyof Item & string)[]) {
    this.table = table;
    this.columns = fields.map((field) => `${table}.${field}`).join(", ");
  }

  /** `rest` is what follows the name of the table: joins, conditions, order. It never holds a value of a request. */
  list({ store }: Platform, rest: string, ...values: SqlValues): Item[] {
    return store.all<Item>(`select ${this.columns} from ${this.table} ${rest}`, ...values);
  }

  /** All of the clinic in order of creation, archived ones only when the query asks for them. */
  listOfClinic({ platform, who, query }: Asker & { query: URLSearchParams }): Item[] {
    const withArchived = query.get("includeArchived") === "1";
    const rest = "where clinicId = ? and (archivedAt is null or ?) order by createdAt, rowid";
    return this.list(platform, rest, who.clinicId, withArchived);
  }

  /** The clinic's live record. One of another clinic is not there, like one that never was. */
  find({ store }: Platform, clinicId: string, id: unknown): Item | undefined {
    return store.get<Item>(
      `select ${this.columns} from ${this.table} where id = ? and clinicId = ? and archivedAt is null`,
      typeof id === "string" ? id : null,
      clinicId,
    );
  }

  /** The same, or a refusal. */
  own({ platform, who }: Asker, id: unknown): Item {
    const item = this.find(platform, who.clinicId, id);
    if (!item) throw notFound();
    return item;
  }

  /**
   * The record that a creation made, as it stands now. A request that comes again finds it even when it was archived
   * since.
   */
  made({ platform: { store } }: Asker, id: string): Item {
    return store.get<Item>(`select ${this.columns} from ${this.table} where id = ?`, id) as Item;
  }

  /** Answers the new record's id. Columns that the row leaves out have their default. */
  add({ platform, who }: Asker, row: Partial<Omit<Item, "id">> & Record<string, Stored>): string {
    const id = crypto.randomUUID();
    platform.store.insert(this.table, { ...row, id, clinicId: who.clinicId });
    return id;
  }

  /** Answers the whole record as it is then. */
  change(asker: Asker, id: string, changes: Partial<Item> & Record<string, Stored>): Item {
    this.own(asker, id);
    asker.platform.store.update(this.table, id, changes);
    return this.made(asker, id);
  }

  /**
   * Takes the record out of every list; it stays for exports and history. Done before, and asked again because the
   * answer was lost, it is done.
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
