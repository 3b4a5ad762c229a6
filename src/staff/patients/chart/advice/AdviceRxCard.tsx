// What the clinic advises and prescribes, and which of it the patient sees.
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import { PinToggle } from "../../../staff-kit/sections/SectionActions.tsx";
import { SectionCard, type SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";
import { ReadFailure } from "../../../workspace/reads/ReadFailure.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import styles from "./AdviceRxCard.module.css";
import { AdviceSection } from "./AdviceSection.tsx";
import { RegimenSection } from "./RegimenSection.tsx";
import { useAllergyBanner } from "./use-allergy-banner.ts";

/**
 * Both lists come from the records of the chart, and one message stands for a failed read of
 * either. On a phone the allergy toggle moves from the header to `more`, where it shows only while
 * the card is open.
 */
export function AdviceRxCard(fold: SectionFold) {
  const { t } = useStaff();
  const { patientId, records } = useChart();
  const { advice, regimens } = records;
  const { isPhone } = usePhoneTier();
  return (
    <SectionCard
      {...fold}
      data-role="advicerx-card"
      title={t.adviceRxTab}
      actions={
        <>
          {!isPhone && <AllergyToggle />}
          {fold.onTogglePin && (
            <PinToggle section={t.adviceRxTab} pinned={fold.pinned ?? false} onToggle={fold.onTogglePin} />
          )}
        </>
      }
      more={isPhone && fold.open && <AllergyToggle />}
      reads={[advice, regimens]}
    >
      <ReadFailure reads={[advice, regimens]} retryText={t.staffRetry} mark="advicerx">
        {t.staffLoadFailed}
      </ReadFailure>
      <AdviceSection patientId={patientId} read={advice} />
      <RegimenSection patientId={patientId} read={regimens} />
    </SectionCard>
  );
}

/** For the banner above the chart. A grave allergy can't be put out of sight, so there is no toggle then. */
function AllergyToggle() {
  const { t } = useStaff();
  const banner = useAllergyBanner();
  // With no banner there is nothing to toggle either.
  if (!banner || banner.mode === "locked") return null;
  const { mode, isOff, setOff } = banner;
  // The box means the opposite in the two cases. For a collapsible banner it says "collapse", so
  // it is ticked when `isOff` is true; otherwise it says "show" and is ticked when `isOff` is
  // false. Comparing the two flags gives both, and a click flips `isOff` either way.
  const isMinimize = mode === "collapsible";
  // Says what became of the banner, so it is the label's title only while the banner is off.
  const note = isMinimize ? t.allergyCollapsedNote : t.allergyHiddenNote;
  return (
    <label className={styles.toggle} data-role="allergy-toggle-label" title={isOff ? note : undefined}>
      <input
        type="checkbox"
        data-role="allergy-toggle"
        checked={isOff === isMinimize}
        onChange={() => setOff(!isOff)}
      />
      {isMinimize ? t.allergyCollapseToggle : t.allergyShowToggle}
    </label>
  );
}
