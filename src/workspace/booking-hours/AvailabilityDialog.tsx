// Where staff set when the clinic and each of its doctors can be booked.
export function AvailabilityDialog(_: { onClose: () => void }) {
  return null;
}
