// The console of the platform's operator: all clinics, the chosen one with its seats and colours, and what the operator did
// last.
import { useState } from "react";
import { getClinics, getOperatorTrail } from "../../data/api/operator.ts";
import type { ClinicSummary } from "../../data/records/operator.ts";
import type { Id } from "../../data/records/session.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { ScreenHead } from "../staff-kit/ScreenHead.tsx";
import { useRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { ClinicDetail } from "./clinics/ClinicDetail.tsx";
import { ClinicsCard } from "./clinics/ClinicsCard.tsx";
import styles from "./SuperadminConsole.module.css";
import { ThemeSection } from "./site-theme/ThemeSection.tsx";
import { SwitchSection } from "./switch/SwitchSection.tsx";
import { useClinicSwitch } from "./switch/use-clinic-switch.ts";
import { TrailCard } from "./trail/TrailCard.tsx";
import { useConsoleTexts } from "./use-console-texts.ts";

export function SuperadminConsole() {
  const { session } = useStaff();
  const t = useConsoleTexts();
  return (
    <section className={styles.screen} data-screen-label="Superadmin console" data-admin-density="">
      {session.isPlatformSuper ? (
        <>
          <ScreenHead lede={t.saConsoleLede} />
          <Cards />
        </>
      ) : (
        <p>{t.saDenied}</p>
      )}
    </section>
  );
}

/** The ages of what the operator did are counted up to the moment when it was read. */
const readTrail = async () => ({ rows: await getOperatorTrail(), readAt: clinicNow() });

function Cards() {
  const clinics = useRead("operator clinics", getClinics);
  const trail = useRead("operator trail", readTrail);
  const [chosenId, setChosenId] = useState<Id | null>(null);
  const chosen = clinics.value?.find(({ id }) => id === chosenId);
  const visit = useClinicSwitch(chosenId, trail.reload);

  /** The buttons with which a look at a portal is ended go with the clinic, so it ends first. If it can't, both stay. */
  async function choose(id: Id): Promise<void> {
    if (visit.hasPreview && !(await visit.end())) return;
    setChosenId((last) => (last === id ? null : id));
  }

  function showTheme(id: Id, theme: Partial<ClinicSummary>): void {
    clinics.change((all) => all.map((clinic) => (clinic.id === id ? { ...clinic, ...theme } : clinic)));
    void trail.reload();
  }

  return (
    <div className={styles.cards}>
      <ClinicsCard read={clinics} chosenId={chosenId} onChoose={choose} />
      {chosen && (
        <ClinicDetail key={chosen.id} clinic={chosen}>
          {(hasPatients) => (
            <>
              <SwitchSection visit={visit} hasPatients={hasPatients} />
              <ThemeSection clinic={chosen} onChange={(theme) => showTheme(chosen.id, theme)} />
            </>
          )}
        </ClinicDetail>
      )}
      <TrailCard read={trail} clinics={clinics.value} />
    </div>
  );
}
