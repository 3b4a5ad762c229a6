// The images that the patient sees in their app at this moment.
import type { Id } from "../../../../data/records/session.ts";

export type PatientImagePreviewProps = { patientId: Id; onClose: () => void };

export const PatientImagePreview = (_props: PatientImagePreviewProps) => null;
