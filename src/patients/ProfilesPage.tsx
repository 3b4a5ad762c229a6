// Shows the file of the patient whose id is in the address, otherwise the list of patients.
import { useSearch } from "wouter";
import { PatientFile } from "./file/PatientFile.tsx";
import { useLastingFile } from "./file/use-lasting-file.ts";
import { ProfilesList } from "./list/ProfilesList.tsx";

export function ProfilesPage() {
  const id = new URLSearchParams(useSearch()).get("id");
  return id ? <OpenFile id={id} /> : <ProfilesList />;
}

function OpenFile({ id }: { id: string }) {
  return <PatientFile key={useLastingFile(id)} patientId={id} />;
}
