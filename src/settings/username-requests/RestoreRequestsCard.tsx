// Patients who forgot their username and wait for a call.
export function RestoreRequestsCard() {
  return null;
}
