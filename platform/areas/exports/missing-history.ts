// What an archive of some days adds to a patient's history sheet that is here: allergies, and texts where there are none.
// Staff may have corrected or taken off some of that since, even where an older archive of the whole clinic has come back
// meanwhile. The activity log knows it.
import type { Baseline } from "../../../src/data/records/patients.ts";
import type { Platform } from "../../core/platform.ts";
import { withLaterChange } from "../../core/seen-texts.ts";
import { changeBaseline, journaledTexts } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { ArchivedRecord } from "./archive.ts";
import { withOlderAllergies } from "./chart-texts.ts";
import type { Row } from "./records.ts";

type TextChanges = Partial<Record<string, { before: string | null; after: string | null }>>;

type Entry = { patientId: unknown; at: string; changes: TextChanges };

/** The archive's records, with the changes that staff have made to the history sheets since. */
export function* withLaterHistory(
  { store }: Platform,
  { clinicId }: Staff,
  { exportedAt, records }: { exportedAt: string; records: Iterable<ArchivedRecord> },
): Generator<ArchivedRecord> {
  const entries = store.all<Entry>(
    `select entityId as patientId, at, changes from activity
     where clinicId = ? and at >= ? and action = 'patient.history_change' order by at, rowid`,
    clinicId,
    exportedAt,
  );
  // Newer archives of the whole clinic that have come back, and with them what had been taken off after they were made.
  const newer = store.all<{ madeAt: string; backAt: string }>(
    `select createdAt as madeAt, at as backAt from activity join exportJobs on exportJobs.id = entityId
     where activity.clinicId = ? and at >= ? and action = 'import.restore' and scope = 'full' and createdAt >= ?`,
    ...[clinicId, exportedAt, exportedAt],
  );
  const isUndone = ({ at }: Entry) => newer.some(({ madeAt, backAt }) => madeAt <= at && at < backAt);
  const changesSince = Map.groupBy(
    entries.filter((entry) => !isUndone(entry)),
    ({ patientId }) => patientId,
  );
  for (const record of records) {
    if (record.table === "baselines") {
      const since = changesSince.get(record.row.patientId) ?? [];
      yield { ...record, row: since.reduce(withChanges, record.row) };
    } else yield record;
  }
}

function withChanges(sheet: Row, { changes }: Entry): Row {
  const changed = { ...sheet };
  for (const [field, name] of Object.entries(journaledTexts)) {
    const [text, change] = [sheet[name], changes[field]];
    if (change && typeof text === "string") changed[name] = withLaterChange(text, change);
  }
  return changed;
}

/** `sheet` is the archive's. */
export function addMissingHistory(platform: Platform, who: Staff, sheet: Row, here: Row): void {
  const today = here as Baseline;
  const added: Partial<Baseline> = {};
  for (const name of Object.values(journaledTexts)) {
    const [text, present] = [String(sheet[name] ?? ""), today[name] ?? ""];
    if (name === "drugAllergy") added[name] = withOlderAllergies(present, text);
    else if (!present.trim()) added[name] = text;
  }
  changeBaseline({ platform, who }, today.patientId, added);
}
