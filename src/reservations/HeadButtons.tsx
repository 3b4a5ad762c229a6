// What can be opened from the head of the appointment book: a notice to patients, the day's prescriptions, the booking
// hours, and a new booking.
type HeadButtonsProps = {
  /** How many patients of the chosen day are here. */
  arrived: number;
};

export function HeadButtons(_props: HeadButtonsProps) {
  return null;
}
