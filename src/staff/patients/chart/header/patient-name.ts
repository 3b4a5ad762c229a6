// The patient's name, where the chart's heading has scrolled away or is covered.
import { useLayoutEffect } from "react";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { shownField } from "./shown-field.ts";

/** Empty until the patient is known. */
export function usePatientName(): string {
  const { t, isAr } = useStaff();
  const { patient, failure } = useChart().file;
  return patient && !failure ? shownField(patient, "fullName", isAr).text || t.rbUnnamed : "";
}

/** Shows it in the header of the app while the chart is open. */
export function useNameInFrame(): void {
  const { patientName } = useStaff().stores;
  const name = usePatientName();
  // Before anything is painted: no other screen, and no other patient's chart, ever stands under this name.
  useLayoutEffect(() => {
    patientName.write(name);
    return () => patientName.write("");
  }, [patientName, name]);
}
