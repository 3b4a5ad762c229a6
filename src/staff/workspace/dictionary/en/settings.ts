// The texts of the settings and of staff access.
export const settings = {
  // Staff access
  acRoleChange: "Change role",
  acRoleChangeAria: "Change this person’s role",
  acRoleCurrent: "Now", // before a role
  acRoleNext: "Becomes", // before a role
  acRoleWhat:
    "This changes which screens they see. Only dentists chart teeth, answer patients and see the analytics.",
  // The role goes into the sentence unchanged, so it must be the word that staff read, not an
  // internal code: "Reception" gives "Yes, change the role to Reception". Naming the role on the
  // button itself lets the person see what they are agreeing to, next to acRoleCurrent and
  // acRoleNext, which introduce the old role and the new one.
  acRoleConfirmTo: (role: string) => `Yes, change the role to ${role}`,
  // Reports the change afterwards and takes the same kind of value as acRoleConfirmTo. Passing
  // both the same word keeps the question and the report in agreement. It states success as a
  // fact, so it belongs after the change has gone through; acRoleFailed is the text for the other
  // outcome.
  acRoleDone: (role: string) => `Role changed to ${role}`,
  acRoleFailed: "Could not change the role",
  acRevoke: "Revoke access",
  acRevokeAria: "Revoke this person’s access",
  // Puts the person's name into the question, so that the wrong row in a list of staff is noticed
  // before anything happens: "Sara" gives "Revoke access for Sara?". The question alone doesn't
  // say what is lost. acRevokeWhat does, including that the step can't be undone from here, so the
  // two texts belong together. An empty name leaves a question about nobody.
  acRevokeTitle: (name: string) => `Revoke access for ${name}?`,
  acRevokeWhat:
    "They lose access immediately — their sign-in stops working and their seat is archived. This cannot be undone from here: giving them access again means creating a new sign-in.",
  acRevokeConfirm: "Yes, revoke access",
  acRevokeDone: "Access revoked",
  acRevokeFailed: "Could not revoke the seat",
  // Appends ’s to the name, so "Sara" gives "Reset Sara’s password?" and a name that ends in s
  // gets the same ending. The apostrophe is the typographic one, so searching for the straight one
  // doesn't find this text. acResetPwWhat carries the consequence that the question leaves out:
  // the old password stops working at once and the new one is shown a single time.
  acResetPwTitle: (name: string) => `Reset ${name}’s password?`,
  acResetPwWhat:
    "Their current password stops working at once. The new one is shown here a single time — you hand it to them yourself.",
  acResetPwConfirm: "Yes, reset the password",
  acReqAsked: "Asked to change their password",
  acReqMine: "This is your own request — a colleague approves it, never you.",
  // Sections of the settings
  setDeckLede: "Pick a section to open.",
  setDeckBack: "All settings",
  setSecSite: "Website & patient app",
  setSecSiteHint: "Public site, patient app and booking link.",
  setSecAdmin: "Administration & analytics",
  setSecAdminHint: "Analytics, site admin, and data & security.",
  setSecAdminAnalyticsHint: "Revenue, visits and the clinic’s daily curve.",
  setSecAdminSiteHint: "The public site, its content and the booking link.",
  setSecAdminDatasecHint: "Backups, restore and the activity log.",
  setSecTeam: "Team & access",
  setSecTeamHint: "Seats, roster, sign-in access and account recovery.",
  setSecBilling: "Billing setup",
  setSecBillingHint: "Price list and the discount cap.",
  setSecAppearance: "Theme & language",
  setSecAppearanceHint: "Interface language, palette and the clinic logo.",
  setSecApp: "App & notifications",
  setSecAppHint: "Install the app, check for updates, enable alerts.",
  setCrossToTheme: "Dark mode? Pick “Onyx” under Theme & language",
  setCrossToApp: "App & notifications",
  setSecAccount: "Account & sign-out",
  setSecAccountHint: "Sign out, sign out everywhere, delete your account.",
  setSecPlatformHint: "Platform-owner console.",
  // Title and agreements

  settingsPrivacy: "Privacy Policy",
  settingsTerms: "Terms of Use",
  settingsAgreement: "User Agreement",
  // Deleting a visit, an invoice, one's own account
  deleteAccountTitle: "Delete my account",
  deleteAccountLede:
    "Permanently step away from this clinic’s workspace. This can’t be undone from here — see exactly what happens below.",
  deleteAccountCta: "Delete my account",
  deleteAccountConfirmTitle: "Delete your account?",
  deleteAccountConfirmBody:
    "This signs you out and blocks sign-in immediately. Here is exactly what happens next:",
  deleteAccountPoint1: "Immediately: you’re signed out and can no longer sign in.",
  deleteAccountPoint2: "Your sign-in is removed, and its alerts no longer reach your devices.",
  deleteAccountPoint3:
    "Patient clinical records stay with the clinic. The clinic is notified of this request.",
  deleteAccountReasonLabel: "Reason (optional)",
  deleteAccountConfirmYes: "Yes, delete my account",
  deleteAccountCancel: "Cancel",
  deleteAccountBusy: "Deleting…",
  deleteAccountFail: "Couldn’t delete your account — try again or contact your administrator.",
  // Patients who lost their username
  rrTitle: "Patient access — restore requests",
  // The number comes first and the word stays the same, so no plural form is needed: 1 gives "1
  // Open" and 3 gives "3 Open". The capital letter sets it apart from chatOpenCount in the
  // messages, which writes "3 open", so the two aren't interchangeable. Zero gives "0 Open"; for
  // an empty queue rrEmpty holds a whole sentence.
  rrOpenTag: (n: number) => `${n} Open`,
  rrLede: "Patients who forgot their app username. Call them back with it, then mark it resolved.",
  rrHint:
    "The username is on the patient’s profile → “Patient app” card. This is only the request queue — no username is ever shown here.",
  rrEmpty: "No open restore requests.",
  rrResolve: "Resolve",
  rrResolved: "Restore request resolved",
  rrResolveFailed: "Could not resolve — try again",
  // Notifications on this device
  pushCardTitle: "Notifications",
  pushCardHint: "New bookings, arrivals and messages reach this device, even while the app is closed.",
  pushEnableBtn: "Enable notifications",
  pushDisableBtn: "Turn off notifications",
  pushEnabledTag: "Notifications on for this device ✓",
  pushDeniedHint: "Notifications are blocked — allow them for this site in your browser’s settings.",
  pushUnsupportedHint: "This browser doesn’t support push notifications.",
  pushErrorHint: "Couldn’t enable notifications — try again.",
  // Signing out
  logoutHint: "On this device only.",
  logoutEverywhereTitle: "Sign out everywhere",
  logoutEverywhereHint: "End your session on every device, not just this one.",
  logoutEverywhereConfirmTitle: "Sign out on all devices?",
  logoutEverywhereConfirmBody:
    "This immediately ends your session on this device and every other device or browser where you’re currently signed in. You’ll need to sign in again on each of them.",
  logoutEverywhereConfirmYes: "Yes, sign out everywhere",
  logoutEverywhereBusy: "Signing out…",
  // Installing the app
  pwaInstallTitle: "Install the app",
  pwaInstallHint: "Add Tavrin to this device — it opens in its own window and keeps working offline.",
  pwaInstallBtn: "Install",
  pwaIosHint: "On iPhone/iPad: open in Safari, tap Share, then “Add to Home Screen”.",
  pwaInstalledTag: "Installed on this device ✓",
  pwaOtherHint:
    "In your browser’s menu look for “Install app” (Chrome/Edge) or “Add to Home screen” (Android). Desktop Firefox has no install — use Chrome or Edge.",
  pwaDismissedHint:
    "Prompt closed — you can also install from the browser menu: “Install app” / “Add to Home screen”.",
  // Booking link
  waLinkLabel: "WhatsApp booking link",
  waLinkCopy: "Copy",
  waLinkCopied: "Link copied",
  // Website and patient app
  lockAppTitle: "Patient app",
  lockWebsiteTitle: "Clinic website",
  // Theme
  thSave: "Save theme",
  thCancel: "Cancel",
  thSaved: "Theme saved",
  thPreviewHint: "Unsaved — save the theme.",
  thRevertedHint: "Theme not saved — reverted to the saved one.",
  // Single words
  ecoOpenPortal: "Open patient app",
  ecoOpenSite: "Open clinic site",
  theme: "Interface theme",
  // The way to the operator's console
  saCardTitle: "Platform console",
  saCardNote: "Switch into any seat.",
  saOpenConsole: "Open console",
};
