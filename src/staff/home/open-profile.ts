/** Opens a patient's chart, at the given section if there is one. */
export type OpenProfile = (patientId: string, section?: string) => void;
