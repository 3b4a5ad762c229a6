// What an archive of some days adds to a patient's history sheet that is here: allergies, and texts where there are none.
// Staff may have corrected or taken off some of that since, even where an older archive of the whole clinic has come back
// meanwhile. The activity log knows it.
import { changesOf } from "../../../src/data/is-same.ts";
import type { Baseline } from "../../../src/data/records/patients.ts";
import type { Platform } from "../../core/platform.ts";
import { afterChange } from "../../core/seen-texts.ts";
import { changeBaseline, journaledTexts } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";
import { withOlderAllergies } from "./chart-texts.ts";
import type { Row } from "./records.ts";

type TextChanges = Partial<Record<string, { before: string; after: string }>>;

/** Answers a function that adds what is missing in the sheet `here`. `row` is the archive's. */
export function historyAdder(
  platform: Platform,
  who: Staff,
  exportedAt: string,
): (row: Row, here: Row) => void {
  const entries = platform.store.all<{ patientId: string; changes: TextChanges }>(
    `select entityId as patientId, changes from activity
     where clinicId = ? and at >= ? and action = 'patient.history_change' order by at, rowid`,
    who.clinicId,
    exportedAt,
  );
  const changesSince = Map.groupBy(entries, ({ patientId }) => patientId);

  return (row, here) => {
    const today = here as Baseline;
    const since = changesSince.get(today.patientId) ?? [];
    const added: Partial<Baseline> = {};
    for (const [field, name] of Object.entries(journaledTexts)) {
      const text = since.reduce(
        (text, { changes: { [field]: change } }) => (change ? afterChange(text, change) : text),
        String(row[name] ?? ""),
      );
      const present = today[name] ?? "";
      if (name === "drugAllergy") added[name] = withOlderAllergies(present, text);
      else if (!present.trim()) added[name] = text;
    }
    const changes = changesOf(today, added);
    if (Object.keys(changes).length > 0) changeBaseline({ platform, who }, today.patientId, changes);
  };
}
