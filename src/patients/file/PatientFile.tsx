// Who the patient is, and his history sheet.
export function PatientFile({ patientId }: { patientId: string }) {
  return <p>{patientId}</p>;
}
