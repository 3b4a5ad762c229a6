// Whether bookings from the web site hold their time at once or wait for the clinic's approval, and the switch for it.

type BookingModeProps = Record<string, never>;

export function BookingMode(_props: BookingModeProps) {
  return null;
}
