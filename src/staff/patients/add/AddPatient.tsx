// The screen that adds a patient and, if wanted, books the first visit.
import { ScreenHead } from "../../staff-kit/ScreenHead.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./AddPatient.module.css";
import { FirstVisitSection } from "./first-visit/FirstVisitSection.tsx";
import { useFirstVisit } from "./first-visit/use-first-visit.ts";
import { NewPatientForm } from "./NewPatientForm.tsx";

export function AddPatient() {
  const { t } = useStaff();
  // Called once, above both users: the form and the section inside it get the same `visit`. A call
  // in each would give them separate hook state, and the form wouldn't see what was chosen in the
  // section.
  const visit = useFirstVisit();
  return (
    <section className={styles.screen} data-screen-label="AddPatient">
      <ScreenHead lede={t.addLede} />
      <NewPatientForm visit={visit}>
        <FirstVisitSection visit={visit} />
      </NewPatientForm>
    </section>
  );
}
