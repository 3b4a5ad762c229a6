// The texts of the booking sheet and of making a patient file from a booking.
export const bookingSheet = {
  // A file from a booking
  linkChartCta: "Create the file from this booking and link it",
  linkChartBusy: "Creating…",

  // Single words
  arrivedHint: "When marked arrived, the patient is auto-added to the assigned clinician’s dashboard.",
  autoLinked: "Linked to an existing profile.",
  book: "Book reservation",
  intent: "Visit type",
  month: "Month",
  newBooking: "New booking",
  quickAdd: "Quick add",
  reservations: "Reservations",
  returningSearch: "Returning patient? Name or phone…",
  threeWeek: "3 weeks",
};
