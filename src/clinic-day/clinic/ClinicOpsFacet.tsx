// What is booked in the clinic on one day besides patients: rooms, assistants and devices.
export function ClinicOpsFacet(_props: { canManageRooms: boolean }) {
  return null;
}
