// The patient's medicines, in the phrases that the patient reads.
import type { PatientView } from "../../../../data/records/portal.ts";
import { withStrength } from "../../../../data/tables/regimens.ts";
import { formatRegimen } from "../../../../data/tables/regimens-for-patients.ts";
import { sinceText } from "../../../../data/tables/regimens-time-over.ts";
import { joinParts } from "../../../../kit/join-parts.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { useViewCopy } from "./copy.ts";
import styles from "./MedicinesPart.module.css";
import { HiddenTray, ItemList, Pointer, ViewItem, type ViewPart, ViewSection } from "./ViewSection.tsx";

type Medicine = PatientView["sections"]["regimens"][number];

/**
 * Sorts the medicines into those that the patient sees and those that can be shown again, and
 * draws both with the same row. The texts can't be edited here; in edit mode a pointer follows the
 * hidden ones.
 */
export function MedicinesPart(part: ViewPart) {
  const copy = useViewCopy();
  const { regimens } = part.view.sections;
  // Goes by `visible` alone: whatever its status, a medicine that the view marks as visible is
  // listed and counted.
  const seen = regimens.filter(({ visible }) => visible);
  // Patients never see a medicine that was stopped or is finished.
  const hidden = regimens.filter(({ visible, status }) => !visible && status === "active");
  const row = (item: Medicine) => (
    <ViewItem
      key={item.id}
      {...part}
      shelf="regimens"
      item={item}
      marks={{ [item.visible ? "data-pv-regimen" : "data-pv-hidden-regimen"]: item.id }}
    >
      <MedicineText item={item} />
    </ViewItem>
  );
  return (
    <ViewSection
      {...part}
      name="regimens"
      count={seen.length}
      isEmpty={seen.length === 0}
      list={<ItemList>{seen.map(row)}</ItemList>}
    >
      {part.isEditing && (
        <>
          <HiddenTray count={hidden.length}>{hidden.map(row)}</HiddenTray>
          <Pointer>{copy.doorRx}</Pointer>
        </>
      )}
    </ViewSection>
  );
}

/**
 * Builds a heading from name and strength, then one line from the parts of the regimen, such as "1
 * capsule · three times daily · after meals". The instructions are left out for a hidden medicine.
 */
function MedicineText({ item }: { item: Medicine }) {
  const { isAr, lang } = useStaff();
  // The start is a moment in time, and its day depends on the clinic's zone: 22:00 UTC on 1 June
  // can already be 2 June there.
  const since = sinceText(item, lang, useClinicZone());
  const { drug, strength, dose, schedule, timing, route, duration, instructions } = formatRegimen(item, isAr);
  const how = joinParts([dose, schedule, timing, route, duration, since]);
  // When the formatted regimen has no drug name, Arabic readers get the stored Arabic one, and
  // English readers see the strength without a name. The heading runs from left to right in both
  // languages.
  return (
    <>
      <h4>
        <bdi dir="ltr">{withStrength(drug || (isAr ? item.drugNameAr : ""), strength)}</bdi>
      </h4>
      {how.length > 0 && (
        <p className={styles.how} data-pv-regimen-meta="">
          {how}
        </p>
      )}
      {instructions && item.visible && (
        <p className={styles.instructions} data-pv-regimen-instructions="">
          <bdi>{instructions}</bdi>
        </p>
      )}
    </>
  );
}
