// What an archive of some days adds to a patient's history sheet that is here: allergies, and texts where there are none.
// Staff may have corrected or taken off some of that since, even where an older archive of the whole clinic has come back
// meanwhile. The activity log knows it.
import { changesOf } from "../../../src/data/is-same.ts";
import type { Baseline } from "../../../src/data/records/patients.ts";
import type { Platform } from "../../core/platform.ts";
import { withLaterChange } from "../../core/seen-texts.ts";
import { changeBaseline, journaledTexts } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";
import { withOlderAllergies } from "./chart-texts.ts";
import type { Row } from "./records.ts";

type TextChanges = Partial<Record<string, { before: string | null; after: string | null }>>;

/** Answers a function that gives a sheet from the archive the changes that staff have made since. */
export function laterChanges(
  { store }: Platform,
  clinicId: string,
  exportedAt: string,
): (archived: Row) => Row {
  const entries = store.all<{ patientId: unknown; changes: TextChanges }>(
    `select entityId as patientId, changes from activity
     where clinicId = ? and at >= ? and action = 'patient.history_change' order by at, rowid`,
    clinicId,
    exportedAt,
  );
  const changesSince = Map.groupBy(entries, ({ patientId }) => patientId);

  return (archived) => {
    const sheet = { ...archived };
    for (const { changes } of changesSince.get(archived.patientId) ?? []) {
      for (const [field, name] of Object.entries(journaledTexts)) {
        const [text, change] = [sheet[name], changes[field]];
        if (change && typeof text === "string") sheet[name] = withLaterChange(text, change);
      }
    }
    return sheet;
  };
}

export function addMissingHistory(platform: Platform, who: Staff, sheet: Row, here: Row): void {
  const today = here as Baseline;
  const added: Partial<Baseline> = {};
  for (const name of Object.values(journaledTexts)) {
    const [text, present] = [String(sheet[name] ?? ""), today[name] ?? ""];
    if (name === "drugAllergy") added[name] = withOlderAllergies(present, text);
    else if (!present.trim()) added[name] = text;
  }
  const changes = changesOf(today, added);
  if (Object.keys(changes).length > 0) changeBaseline({ platform, who }, today.patientId, changes);
}
