// The server's ids of the records that were made on this device. Later reads and writes may still name such a record by
// its pending id, which is then replaced.
import { metaGet, metaPut } from "../device/stored-meta.ts";
import { PENDING_PREFIX } from "../read-policy.ts";
import type { OfflineScope } from "../scope.ts";

/** Pending id, server's id, and when it became known. */
type IdMapRow = [pendingId: string, serverId: string, at: number];

type Memo = { db: string; rows: IdMapRow[] };

const META_KEY = "u1.idmap";
const ROWS_MAX = 200;

/** The id of a record made on this device, until the server gives it its own. */
export const newPendingId = (): string => PENDING_PREFIX + crypto.randomUUID();

/** Exactly the forms that `newPendingId` makes or has made, because a note may begin with "pending:" too. */
const WHOLE_ID = /^pending:([0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}|\d+-\d(\.\d+)?(e-\d+)?)$/;

/** The rows as this page knows them, oldest first. */
let memo: Memo | null = null;

export function __resetIdMapMemo(): void {
  memo = null;
}

async function readIdMap(scope: OfflineScope): Promise<Map<string, string>> {
  return idsOf(await readRows(scope));
}

/** Learns what another tab has stored since. Ids that only this page knows stay, as the device may be full. */
export async function rereadIdMap(scope: OfflineScope): Promise<void> {
  const rows = await readStoredRows(scope);
  const stored = idsOf(rows);
  const own = memo?.db === scope.db ? memo.rows.filter(([pendingId]) => !stored.has(pendingId)) : [];
  memo = { db: scope.db, rows: [...rows, ...own] };
}

/** This page knows the new id at once. On the device it is stored with `idMapRow`. */
export function noteServerId(scope: OfflineScope, pendingId: string, serverId: string): void {
  const rows = memo?.db === scope.db ? memo.rows : [];
  const others = rows.filter(([known]) => known !== pendingId);
  memo = { db: scope.db, rows: [...others, [pendingId, serverId, Date.now()]] };
}

/** All ids that this page knows, as the device stores them. */
export const idMapRow = (scope: OfflineScope) => ({
  k: META_KEY,
  value: memo?.db === scope.db ? memo.rows : [],
});

/** Drops the oldest rows. To be called only while nothing waits, because a waiting write may name any of them. */
export async function trimIdMap(scope: OfflineScope): Promise<void> {
  const rows = await readRows(scope);
  if (rows.length <= ROWS_MAX) return;
  memo = { db: scope.db, rows: rows.slice(-ROWS_MAX) };
  await metaPut(scope, META_KEY, memo.rows);
}

/** The value with the server's ids in place of the pending ids that are in `ids`. */
export function rewritePendingIds<Value>(value: Value, ids: ReadonlyMap<string, string>): Value {
  return mapTexts(value, (text) => (WHOLE_ID.test(text) && ids.get(text)) || text) as Value;
}

/** Whether there is a pending id in the value. */
export function hasUnresolvedPending(value: unknown): boolean {
  let found = false;
  mapTexts(value, (text) => {
    found ||= WHOLE_ID.test(text);
    return text;
  });
  return found;
}

/** The arguments with the server's ids in place of pending ones, as far as this device knows them. */
export async function toServerIds<Args extends unknown[]>(
  scope: OfflineScope | null,
  args: Args,
): Promise<Args> {
  if (!scope || !hasUnresolvedPending(args)) return args;
  const known = rewritePendingIds(args, await readIdMap(scope));
  if (!hasUnresolvedPending(known)) return known;
  // another tab may have sent the record since this one last looked
  return rewritePendingIds(known, idsOf(await readStoredRows(scope)));
}

async function readRows(scope: OfflineScope): Promise<IdMapRow[]> {
  if (memo?.db === scope.db) return memo.rows;
  const rows = await readStoredRows(scope);
  // rows that were recorded while the device was reading are newer
  if (memo?.db !== scope.db) memo = { db: scope.db, rows };
  return memo.rows;
}

async function readStoredRows(scope: OfflineScope): Promise<IdMapRow[]> {
  const rows = await metaGet(scope, META_KEY);
  return Array.isArray(rows) ? rows.filter(isRow) : [];
}

const idsOf = (rows: IdMapRow[]) => new Map(rows.map(([pendingId, serverId]) => [pendingId, serverId]));

const isRow = (row: unknown): row is IdMapRow =>
  Array.isArray(row) && typeof row[0] === "string" && typeof row[1] === "string";

/** Lists and plain objects are gone through; files, dates and the like stay what they are. */
function mapTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === "string") return change(value);
  if (Array.isArray(value)) return value.map((item) => mapTexts(item, change));
  if (!value || Object.getPrototypeOf(value) !== Object.prototype) return value;
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, mapTexts(part, change)]));
}
