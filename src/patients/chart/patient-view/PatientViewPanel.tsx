// The patient's file as their own app shows it. Dentists decide here what the patient sees.
import type { Id } from "../../../data/records/session.ts";

export const PatientViewPanel = (_props: { patientId: Id }) => <div data-patient-view="" />;
