// Makes a patient's file, and books a first visit when one is wanted.
import { useStaff } from "../../workspace/staff-context.tsx";
import { FirstVisitSection } from "./first-visit/FirstVisitSection.tsx";
import { useFirstVisit } from "./first-visit/use-first-visit.ts";

export function AddPatient() {
  const { t } = useStaff();
  const visit = useFirstVisit();
  return (
    <section data-screen-label="AddPatient">
      <h1>{t.addPatient}</h1>
      <FirstVisitSection visit={visit} />
    </section>
  );
}
