// No screen shows these texts now. Whoever needs one moves it to the file of its subject first.
export const notShown = {
  // Titles of screens, and lines above and below them
  newRecord: "New record",
  invHeading: "What the clinic invoiced",
  anHeadline: "Clinic performance",
  finQueueTitle: "Patients to bill",
  dsKicker: "Account",
  settingsTitle: "Settings",
  webKicker: "Clinic website",
  webLede: "Everything visitors see on your public site — change it here.",

  // Bookings without a file
  resNoChartNow: "This booking isn’t linked to a file — choose or create the patient’s file now.",
  rxDoorNoChartHint:
    "This arrival was recorded from the booking details only, so there is no patient file to print from. Create the file from this booking and link it — the visit opens on the dentist’s board at the same time.",

  // The clinic’s public pages
  wvLede: "Your public pages, as visitors see them.",
  wvHome: "Home",
  wvServices: "Services",
  wvAbout: "About",
  wvContact: "Contact",
  wvOpen: "Open",

  // Single words and messages
  chatSelectThread: "Select a conversation to open it.",
  printChoose: "Print",
  anStorageOf: "of",
  saCancel: "Cancel",
  saToastRestoreNone: "There is no session of your own to return to.",
  webTabPreview: "View site",
  webTabRoles: "Permissions",
  wcSeats: "Staff seats",
};
