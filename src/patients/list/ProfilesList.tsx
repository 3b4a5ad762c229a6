// Finds a patient among all of the clinic's.
import { useStaff } from "../../workspace/staff-context.tsx";

export function ProfilesList() {
  return <h1>{useStaff().t.patientProfiles}</h1>;
}
