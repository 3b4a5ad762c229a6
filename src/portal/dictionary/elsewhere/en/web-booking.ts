// The texts of booking on the clinic’s web site, without signing in.
export const webBooking = {
  // The page
  sBookPageLede: "Choose a service and a time that suits you.",
  sTabBookNow: "New booking",
  sTabManage: "My booking",
  bookShort: "Book",
  ourServices: "Our services",
  minsUnit: "min", // after a number
  alreadyTitle: "Already our patient?",
  alreadyBody: "Sign in to the patient app — it knows your details already.",
  appNoteTitle: "The clinic has an app",
  appNote: "It shows your visits, your plan and your photos, and reminds you in time.",
  backToSite: "Back to the website",

  // Its steps
  stService: "Service",
  j5StepDentist: "Dentist",
  stTime: "Time",
  stDetails: "Details",
  stReview: "Review",
  continue: "Continue",
  back: "Back",

  // Dentist and time
  j5DentistSub: "These dentists offer the service you chose.",
  j5AnyDentistSub: "Gives you the most times to choose from.",
  bookPreferPrefix: "Preferred dentist:", // before a dentist’s name
  slotOpen: "Free",
  chooseQuarter: "Choose the exact time",
  otherHour: "Choose another hour",
  hourFull: "No free time in this hour",
  manageDayNoFit: "No opening long enough for this visit on this day — try another day.",
  manageDayClosed: "The clinic is closed on this day — pick another day.",

  // Your details
  yourDetails: "Your details",
  fullName: "Full name",
  namePh: "e.g. Sara Ahmed",
  sPhoneNote: "Enter your full local number, starting with 07 — no country code needed.",
  sPhoneNoteIntl: "A country code is also accepted (e.g. +964 or 00964).",
  sPhoneInvalid:
    "That doesn’t look like a valid number. Enter 11 digits starting with 07, or include your country code.",
  detailsPrivacy: "Only the clinic sees your details.",
  bookConsentPre: "I agree to the", // before the link to the terms of use
  bookConsentAnd: "and the", // between that link and the one to the privacy policy

  // Several people
  sWhoFor: "Who is the appointment for?",
  sAddPerson: "Add a person",
  sRemovePerson: "Remove this person",
  sPersonN: "Person {n}",
  sPersonServiceLabel: "Service",
  sPersonServiceSame: "Same as the first person",
  sPersonNoteLabel: "Note for the clinic",
  sPersonNotePh: "e.g. a child’s first visit",
  sGroupNote: "The group is booked into consecutive slots and shares this one phone number.",
  sGroupCapReached: "You’ve reached the maximum number of people for one booking.",
  sGroupTooLong:
    "This day has too little free time for all of you — pick another day, or book for fewer people.",
  sReviewParty: "Who is coming",
  sReviewPartyNote: "You are seen one after the other, in this order.",
  sExpectedTime: "Expected time",
  sGroupPersonRef: "This person’s reference",

  // Review and payment
  reviewTitle: "Check your booking",
  j5RowDentist: "Dentist",
  rowService: "Service",
  rowName: "Name",
  rowPhone: "Phone",
  rowPay: "Payment",
  rowNote: "Reason",
  payment: "Payment",
  payClinic: "Pay at the clinic",
  payClinicSub: "You pay nothing now.",
  payOnline: "Pay online",
  paySoon: "Coming soon",
  payDefault: "Usual choice",
  w4ConfirmBooking: "Confirm booking",
  w3ReqStepNote:
    "This clinic reviews booking requests before confirming them. Your request is sent now; the slot is booked only once the clinic approves.",

  // What is missing, and what went wrong
  bkNudgeSummary: "Something is missing — please check the marked fields.",
  bkNameNudge: "Enter your full name.",
  bkPhoneNudge: "Enter a phone number that works, so the clinic can reach you.",
  bkReasonNudge: "Tell us why you’re coming.",
  bkPersonNudge: "Enter this person’s name.",
  bkConsentNudge: "Please agree to the terms and the privacy policy first.",
  bkPickAnother: "Pick another time",
  bkErrVerifyRetry:
    "Your request could not be sent right now — the check did not complete, or booking is briefly busy. Please try again shortly, or call the clinic to book by phone.",
  bkCaptchaWait: "Checking that you’re not a robot…",
  bkCaptchaFailed: "The check that you’re not a robot didn’t work.",
  bkCaptchaRetry: "Repeat the check",
  bkCaptchaCallOut: "Still not working? Call the clinic and book by phone.",

  // Booked
  w5BookedContact:
    "The slot is held under this number. Call the clinic only if you need to change or cancel it.",
  sConfirmFor: "Booked for", // before a name
  sConfirmCheck: "Please check that everything is right.",
  sConfirmClinicWillCall: "The clinic will call you to confirm.",
  sConfirmViaWhatsapp: "The clinic will confirm on WhatsApp.",
  notifTitle: "How we’ll reach you",
  notifBody: "The clinic calls or writes to the number you gave.",
  confShotTitle: "Take a screenshot",
  confShotBody: "You’ll need the booking reference to change or cancel your visit.",
  confRulesTitle: "Before your visit",
  confRuleReschedule: "You can reschedule at most once a week.",
  confRuleEarly: "Please arrive 10 minutes early.",
  confRuleNotif: "Keep notifications on, so that reminders reach you.",
  confEnableNotif: "Enable notifications",
  confAppTitle: "Your clinic’s app",
  confAppB1: "See your visits and move them",
  confAppB2: "Follow your plan and your photos",
  confAppB3: "Write to your dentist",
  confAppCta: "Open the app",
  confUsernameNote: "The clinic gives you your username at your visit.",
  confUrgentTitle: "Is it urgent?",
  confCallClinic: "Call the clinic",
  confContactClinic: "Write to the clinic",
  confMsgFromFile: "Have a username? Write to the clinic from your own file.",
  doneBackSite: "Back to the website",

  // Requests that await the clinic’s approval
  w3ReqSentTitle: "Your request is sent — the clinic’s approval is on its way",
  w3ReqSentSub: "will review your request and let you know.", // after the clinic’s name
  w3ReqFor: "You asked for", // before a day and time
  w3ReqNextTitle: "What happens next",
  w3ReqNext1: "The clinic’s approval reaches you by SMS, WhatsApp or an app notification.",
  w3ReqNext2: "The slot is not held until the clinic approves — keep your request reference.",
};
