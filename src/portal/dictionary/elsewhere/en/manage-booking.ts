// The texts of changing a booking on the clinic’s web site, without signing in.
export const manageBooking = {
  // Finding it
  manageTitle: "Manage your booking",
  manageLede: "Change the time of your visit, or cancel it.",
  sManageIntro: "Enter your booking reference and the phone number you booked with.",
  sManageRefLabel: "Booking reference",
  sManageRefPh: "BK-XXXXXX",
  sManageRefHelp: "It’s in the confirmation you saw after booking.",
  manageUser: "Username",
  manageUserPh: "As your clinic gave it to you",
  managePhone: "Phone number",
  manageLookup: "Find my booking",
  sManageOpen: "Open my booking",
  manageChange: "Enter other details",
  manageLoading: "Looking for your booking…",
  manageFail: "We found no booking with these details. Check them, or call the clinic.",
  sManageNotFound:
    "We found no booking with this reference and phone number. Check both, or call the clinic.",
  sManageLockedWait: "Too many attempts — try again in {n} minutes.",
  sManageLockedCall: "Can’t wait? Call the clinic.",

  // The booking
  sManageThisBooking: "Manage this booking",
  sManageThisBookingNote: "Change the time, cancel, or correct your details.",
  sManageNoService: "Visit",
  managePending: "Waiting for the clinic’s approval",
  manageEditNote: "You can change one booking per week online. For more, just call the clinic.",

  // Another time
  sConfirmChangeTime: "Change the time",
  sConfirmPickNew: "Pick another time",
  sConfirmMoveSave: "Save the new time",
  sConfirmMoveOk: "The time of your visit was changed.",
  sEditNoSlots: "No open times in the next two weeks — please call the clinic.",

  // Name and phone number
  sEditBooking: "Edit this booking",
  sManageEdit: "Correct name or phone",
  sManageEditTitle: "Correct your details",
  sManageEditIntro: "The clinic uses this name and number to reach you.",
  sManageEditNamePh: "Full name",
  sManageEditPhoneLabel: "Phone number",
  sManageEditPhonePh: "e.g. 07701234567",
  sManageEditSave: "Save",
  sManageEditOk: "Your details were corrected.",

  // Several people
  sManageGroupTitle: "This booking is for {n} people",
  sManageGroupTitleDual: "This booking is for 2 people",
  sManageGroupNote: "You can change it for one person or for the whole group.",
  sScopeQuestion: "Who is this change for?",
  sScopePerson: "This person only",
  sScopeGroup: "The whole group",
  sScopeMovePersonNote: "Only {name} moves. Everyone else keeps the time they already have.",
  sScopeMoveGroupNote: "Everyone moves to the new time, one after the other.",
  sScopeEditPersonNote: "The name is saved for {name} only.",
  sScopeEditGroupNote: "The phone number is saved for everyone.",
  sEditWho: "Whose details are you correcting?",

  // What can’t be changed any more
  manageLimit: "You’ve already changed a booking this week — call the clinic for anything more.",
  sManageLimitBooking:
    "You already changed this booking in the last 7 days — call the clinic for any further change.",
  sManageLimitAbuse:
    "Too many booking changes this week — call the clinic and they will make the change for you.",
  sEditOnceWeek: "One change is allowed within the same week.",
  sEditRefusedWeek:
    "You’ve already changed this booking this week — please call the clinic for anything more.",
  sEditContactLimit:
    "You’ve already corrected the details on this booking this week — call the clinic for anything more.",
  sLimitUntil: "You can make another change from {date}.",
};
