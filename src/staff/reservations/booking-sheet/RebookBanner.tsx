// Says which missed visit the new booking replaces.

import { dayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { dayLabel } from "../../staff-kit/board/days.ts";
import { OtherFile } from "../../staff-kit/board/OtherFile.tsx";
import { PatientWords } from "../../staff-kit/board/PatientWords.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import type { QuickAddPrefill } from "./prefill.ts";
import styles from "./QuickAddSheet.module.css";

/**
 * Every field of the prefill is optional. Without a name in either language the unnamed text
 * stands in, and without `rebookedFromSlot` there is neither day nor time. The defaults handed to
 * `OtherFile` and `PatientWords` come before the spread, so whatever key the prefill has wins over
 * them.
 */
export function RebookBanner({ prefill }: { prefill: QuickAddPrefill }) {
  const { lang, isAr, t } = useStaff();
  const zone = useClinicZone();
  // Day and clock are both read in the clinic's zone, so they belong together: 02:00 UTC on 9
  // March 2026 is 19:00 on the 8th in Los Angeles.
  const missed = prefill.rebookedFromSlot;
  return (
    <div className={styles.notice} data-role="rebook-banner">
      <strong>{t.rbReplaces}</strong>
      <p>
        {joinParts([
          inLanguage(prefill.name, prefill.nameAr, isAr) || t.rbUnnamed,
          missed && dayLabel(dayKeyInTz(missed, zone), isAr),
          missed && fmtClock(lang, missed, zone),
        ])}
      </p>
      <OtherFile booking={{ patientId: null, name: "", nameAr: "", ...prefill }} />
      {prefill.perhapsOf && <PatientWords booking={{ chiefComplaint: "", ...prefill }} />}
      <p>{t.rbHint}</p>
    </div>
  );
}
