// Makes a patient's file, and books a first visit when one is wanted.
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./AddPatient.module.css";
import { FirstVisitSection } from "./first-visit/FirstVisitSection.tsx";
import { useFirstVisit } from "./first-visit/use-first-visit.ts";
import { NewPatientForm } from "./NewPatientForm.tsx";

export function AddPatient() {
  const { t } = useStaff();
  // Called once, and its one result goes to both the form and the section that is the form's
  // child. Called in each of them instead, the hook would give two separate visits that know
  // nothing of each other.
  const visit = useFirstVisit();
  return (
    <section className={styles.screen} data-screen-label="AddPatient">
      <header className={styles.header}>
        <p className={styles.eyebrow}>{t.newRecord}</p>
        <h2>{t.addPatient}</h2>
        <p>{t.addLede}</p>
      </header>
      <NewPatientForm visit={visit}>
        <FirstVisitSection visit={visit} />
      </NewPatientForm>
    </section>
  );
}
