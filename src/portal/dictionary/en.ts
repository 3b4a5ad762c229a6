// What the patients’ screens say in English. `ar.ts` has the same keys.
export const texts = {
  // Brand tag, hero and sign-in
  portalTag: "Tavrin — your clinic file",
  welcome: "Welcome",
  username: "Username",
  signIn: "Sign in",
  loginErr: "Sign-in failed — check the number and username, or contact your clinic.",
  loginErrHint: "Trouble signing in? Your clinic can verify you and reset your access.",
  forgotUser: "Forgot your username?",
  forgotUserLede: "Enter your booking mobile number.",
  forgotUserSubmit: "Request my username",
  forgotUserSending: "Sending…",
  forgotUserNote: "If it matches, your clinic will contact you.",
  forgotUserBack: "Back to sign-in",
  noBookingTitle: "No booking yet?",
  noBooking: "Call the clinic to book your first visit. You get your username there.",
  noBookingCta: "Go to the clinic website",
  ownClinicSignInTitle: "Patients sign in from their clinic’s website",
  ownClinicSignInBody: "Your sign-in page is on your clinic’s own website. Ask your clinic for its address.",
  ppBack: "Back",
  issuedBy: "Only your clinic gives out usernames.",

  // Smile journey
  journeyTag: "Your smile journey",
  curated: "Updated by your clinic as you progress.",
  compareTitle: "Before ⇄ now",
  compareHint: "Drag the slider to compare.",
  compareAria: "Compare your first photo with your latest",
  before: "Before",
  now: "Now",
  zoomOpen: "Open this photo full size",
  zoomFull: "View full size",
  monthByMonth: "Month by month",
  latest: "Latest",
  timelineEmpty: "Photos appear here after your next visit.",
  askTitle: "Ask your dentist",

  // App hand-off, sign-out, impersonation banner, contact line
  logout: "Sign out",
  saPortalBanner: "Preview mode — browsing as a patient",
  saPortalExit: "Exit",
  footCall: "Questions? Call", // before the phone number
  updated: "Updated", // before a date

  // Footer links and site states
  footPrivacy: "Privacy Policy",
  footTerms: "Terms of Use",
  footAgreement: "User Agreement",
  footDownload: "Download the app",

  // Public booking entry
  bookCta: "Book an appointment",

  // Booking steps and form
  j5ChooseDentist: "Choose your dentist",
  j5AnyDentist: "Any available dentist",
  chooseService: "What do you need?",
  pickTime: "Pick a day & time",
  closed: "Closed",
  slotTaken: "Taken",
  mobile: "Mobile number",
  notes: "Reason for visit",
  notesPh: "e.g. tooth pain, a check-up, whitening…",
  reasonHint: "Tell us the reason so the clinic can prepare for you.",
  sendRequest: "Send booking request",

  // Booking send, errors, nudges and result
  bkSending: "Sending…",
  bkErrRateLimited:
    "Too many attempts — this clinic’s booking form is paused for about 10 minutes. Retrying sooner only restarts the wait; call the clinic if it’s urgent. Your request was not sent.",
  bkErrInvalid: "The request could not be sent — check your details and try again.",
  bkErrSlotTaken:
    "That time was just booked by someone else — please pick another time. Your request was not sent.",
  bkErrNetwork: "Connection problem — your request was not sent, please try again.",
  requestSent: "Request received!",
  requestSub: "will call or message to confirm — usually the same day.", // after the clinic’s name
  w5BookedTitle: "Your appointment is booked",
  w5BookedSub:
    "is expecting you at the time you picked — the slot is held in your name, no confirmation call needed.", // after the clinic’s name

  // Booking confirmation
  bookingRef: "Booking reference",
  rowWhen: "When",

  // Portal home: visits, plan, chat, navigation, alerts, push card, guidance and medicines
  upcomingTitle: "Upcoming visits",
  upcomingEmpty: "No visits yet — pick a time that suits you.",
  chipConfirmed: "Confirmed",
  planTitle: "Your plan",
  bookLimit: "One change per week online — call the clinic for more.",
  vSoonPre: "Your next visit:", // before the visit and its time
  vSoonPost: "we’ll see you then.", // after them
  chatLede: "Ask your clinic — replies land in this thread.",
  chatEmpty: "No messages yet — say hello.",
  chatPh: "Write a message…",
  chatSend: "Send",
  chatYou: "You",
  chatInReplyTo: "In reply to", // before who wrote it
  chatQuotedMsg: "Quoted message",
  navVisits: "Visits",
  navPlan: "My plan",
  navChat: "Ask",
  navAlerts: "Alerts",
  alertsTitle: "Alerts & notifications",
  alertsLede: "Messages and reminders from your clinic.",
  alertsEmpty: "You’re all caught up",
  alertsEmptyBody: "Nothing here yet.",
  alertsNew: "New",
  alertKindUrgent: "Urgent",
  alertKindNote: "Note",
  alertKindUpdate: "Update",
  alertKindSystem: "Booking update",
  alertReminder: "Reminder",
  pushCardTitle: "Notifications",
  pushCardHint: "Get an alert on this device for clinic messages and visit reminders.",
  pushCardHintOn: "This device gets an alert for clinic messages and visit reminders.",
  pushEnableBtn: "Enable notifications",
  pushDisableBtn: "Turn off notifications",
  pushEnabledTag: "Notifications on for this device ✓",
  pushUnsupportedHint: "This browser doesn’t support push notifications.",
  pushErrorHint: "Couldn’t enable notifications — try again.",
  guidanceTitle: "Your dentist’s guidance",
  guidanceLede: "Advice and medications your clinic has shared.",
  medsTitle: "Your current medications",
  medsSafety: "Follow your dentist’s directions — stopped medications disappear automatically.",
  guidanceEmpty: "No current guidance",
  guidanceEmptyBody: "Appears here once your dentist shares it.",
  kindRoutine: "Everyday care",
  kindCondition: "For your condition",
  kindTreatment: "About your treatment",
  kindPostOp: "After your procedure",
  kindWarning: "When to seek urgent help",

  // Immediate account deletion
  deleteAccountReasonLabel: "Reason (optional)",
  deleteAccountCancel: "Cancel",

  // Booking management
  managePhonePh: "+964 7•• ••• ••••",
  manageCancel: "Cancel booking",
  manageReschedule: "Reschedule",
  manageCancelTitle: "Cancel this booking?",
  manageCancelBody: "The clinic will be notified. You can always book again afterwards.",
  manageCancelYes: "Yes, cancel it",
  manageKeep: "Keep it",
  manageRescheduleTitle: "Pick a new time",
  manageRescheduleSave: "Confirm new time",
  manageBusy: "Working…",
  manageCanceledOk: "Your booking was canceled.",
  manageRescheduledOk: "Your booking was moved to the new time.",
  manageActionFail: "That didn’t go through. Please try again, or call the clinic.",
  manageNoSlots: "No open times in the next days — please call the clinic.",

  // Portal gallery, push re-check, account tab and deletion request
  galleryTitle: "Gallery",
  galleryEmpty: "No shared photos yet.",
  ppPrivacyLine: "Private to you and your clinic.",
  ppPushDeniedHint: "Notifications are blocked in this browser.",
  ppPushRetryBtn: "Check again",
  ppAccountTitle: "My account",
  ppAccountLede: "Your sign-in details, your booking references, and the app settings.",
  ppAccountIdentity: "Your details",
  ppAccountName: "Name",
  ppAccountUsername: "Username",
  ppAccountClinic: "Clinic",
  ppAccountUsernameHint:
    "You sign in with this username. Your clinic gave it to you, and it can’t be changed.",
  ppAccountBookings: "Today & upcoming",
  ppAccountNoBookings: "You have no bookings today or later.",
  ppAccountAbout: "About & legal",
  ppDeleteAccountTitle: "Request account deletion",
  ppDeleteAccountLede: "Your clinic then closes your access to the app. Your records stay with the clinic.",
  ppDeleteAccountCta: "Send a deletion request",
  ppDeleteAccountConfirmTitle: "Send a deletion request?",
  ppDeleteAccountConfirmBody: "Your request goes to your clinic for review. Here’s what happens:",
  ppDeleteAccountPoint1: "Your clinic gets your request and closes your access to the app.",
  ppDeleteAccountPoint2: "You keep access to the app until the clinic acts on it.",
  ppDeleteAccountPoint3: "Your clinical records (visits, photos, prescriptions) stay with the clinic.",
  ppDeleteAccountConfirmYes: "Yes, send the request",
  ppDeleteAccountBusy: "Sending…",
  ppDeleteAccountSent: "Your clinic has your request. You keep access to the app until it acts on it.",
  ppDeleteAccountFail: "Couldn’t send the request — try again, or contact your clinic.",

  // Public booking by reference, phone rules, group bookings, edits and moves
  sManageLocked: "Too many attempts — please try again later.",
  sBookPageTitle: "Book an appointment",

  // Booking requests that await the clinic's approval
  w3ReqPill: "Waiting for the clinic’s approval",
  w3ReqCancelOnly: "A request can’t be rescheduled before approval — cancel it and send a new one instead.",
  w3Declined: "Request declined",
  w3DeclinedReason: "The clinic’s reason:", // before the reason
  w3Rebook: "Book a new visit",
  w3CancelRequest: "Cancel request",
};

/**
 * Derived from the object above, so adding a text there extends this type without a second list to
 * maintain. `dictionary.ts` imports it as a type only, which leaves loading this module to its
 * dynamic import. Only keys of this object count: `loginErr` is a member, while `password`, kept
 * under `elsewhere`, is not. Each value is just a string, so the type can't tell that `requestSub`
 * continues a sentence begun by the clinic's name. Nor does it know `AGREED_KEYS`, whose entries
 * are plain strings: renaming a key here leaves that list unchanged without a compile error.
 */
export type PortalTexts = Record<keyof typeof texts, string>;
