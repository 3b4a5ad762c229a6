/** Opens a patient's chart, at one of its sections when it is named. */
export type OpenProfile = (patientId: string, section?: string) => void;
