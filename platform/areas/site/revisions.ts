// Every change of the public site adds a version of its record, so that editors can bring back how it was.
import { isSame } from "../../../src/data/is-same.ts";
import type { RevisionEntity } from "../../../src/data/records/site.ts";
import type { Platform } from "../../core/platform.ts";
import { nameOfSeat } from "../staff/activity.ts";
import type { Staff } from "../staff/staff-access.ts";

export const revisionTable = `
  create table if not exists siteRevisions (
    id text primary key, clinicId text not null references clinics (id), entity text not null, recordId text not null,
    -- How the record stood then, and which of its fields had changed.
    standing json not null, summary json not null,
    name text not null, nameAr text not null, changedByName text not null, changedByNameAr text not null,
    createdAt text not null
  );
  create index if not exists siteRevisionsByTime on siteRevisions (clinicId, entity, createdAt);
  create index if not exists siteRevisionsOfRecord on siteRevisions (recordId);
`;

/** How a record stands, with what belongs to it, such as a gallery's pictures and captions. */
export type Standing = Record<string, unknown>;

type RevisedRecord = {
  entity: RevisionEntity;
  /** The clinic's id for the brand. */
  id: string;
  /** Null for a new record. */
  before: Standing | null;
  after: Standing;
  /** Of the service, post or person. The brand has none. */
  nameOf?: (standing: Standing) => { name: string; nameAr: string };
};

/** A record's first change also adds how it was before, under nobody's name. A write that changes nothing adds no version. */
export function noteRevision(platform: Platform, who: Staff, record: RevisedRecord): void {
  const { store } = platform;
  const { entity, id, before, after } = record;
  const summary = Object.keys(after).filter((field) =>
    before ? !isSame(before[field], after[field]) : isFilled(field, after[field]),
  );
  if (before && summary.length === 0) return;
  const isFirst = !store.get("select 1 from siteRevisions where recordId = ? and entity = ?", id, entity);
  if (before && isFirst) add(platform, who.clinicId, { ...record, after: before }, [], null);
  add(platform, who.clinicId, record, summary, who.seatId);
}

/** What people have filled in for a new record. */
const isFilled = (field: string, value: unknown): boolean =>
  !["sortOrder", "teamId"].includes(field) && Boolean(Array.isArray(value) ? value.length : value);

function add(
  platform: Platform,
  clinicId: string,
  { entity, id, after, nameOf = () => ({ name: "", nameAr: "" }) }: RevisedRecord,
  summary: string[],
  authorId: string | null,
): void {
  const { store, clock } = platform;
  store.insert("siteRevisions", {
    id: crypto.randomUUID(),
    clinicId,
    entity,
    recordId: id,
    standing: after,
    summary: summary.map(inSnakeCase),
    ...nameOf(after),
    // Whoever has a name in one language only has it in both here: without a name it would be the system.
    changedByName: nameOfSeat(platform, authorId),
    changedByNameAr: nameOfSeat(platform, authorId, true),
    createdAt: clock.iso(),
  });
}

const inSnakeCase = (field: string) => field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
