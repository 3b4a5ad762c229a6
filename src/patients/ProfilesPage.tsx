// The patients: the file of the one whose id stands in the address, else the list.
import { useSearch } from "wouter";
import { PatientFile } from "./file/PatientFile.tsx";
import { ProfilesList } from "./list/ProfilesList.tsx";

export function ProfilesPage() {
  const id = new URLSearchParams(useSearch()).get("id");
  return id ? <PatientFile key={id} patientId={id} /> : <ProfilesList />;
}
