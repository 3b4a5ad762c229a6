// Shows the chart of the patient whose id is in the address, otherwise the list of patients.
import { useSearch } from "wouter";
import { PatientProfile } from "./chart/PatientProfile.tsx";
import { useLastingFile } from "./chart/use-lasting-file.ts";
import { ProfilesList } from "./list/ProfilesList.tsx";

export function ProfilesPage() {
  const id = new URLSearchParams(useSearch()).get("id");
  return id ? <OpenFile id={id} /> : <ProfilesList />;
}

function OpenFile({ id }: { id: string }) {
  return <PatientProfile key={useLastingFile(id)} patientId={id} />;
}
