// Texts about the patients’ app that none of its screens shows: passwords, deleting an account at once, and words for lists.
export const patientApp = {
  // Passwords
  password: "Password",
  forgot: "Forgot your password?",
  forgotNote: "There’s no online reset — call your clinic and they’ll re-issue it after verifying it’s you.",
  firstLogin: "First sign-in — choose a password",
  resetTitle: "Choose your own password",
  resetLede: "Your clinic knows the first password. Choose one that only you know.",
  newPw: "New password",
  confirmPw: "Repeat the new password",
  pwShort: "At least 8 characters, with a letter and a number.",
  pwMismatch: "The two passwords don’t match.",
  pwOk: "The two passwords match.",
  savePw: "Save password",
  pwSaved: "Your new password is saved.",

  // Asking the clinic for a new password
  pwReqTitle: "Change your password",
  pwReqLede: "Choose a new password. It works as soon as your clinic approves it.",
  pwReqSubmit: "Send to the clinic",
  pwReqPending: "Your new password is waiting for the clinic’s approval.",
  pwReqApproved: "The clinic approved your new password.",
  pwReqRejected: "The clinic declined the change — your old password still works.",
  pwReqDup: "You’ve already sent a request — the clinic will answer it first.",

  // Deleting an account at once
  deleteAccountTitle: "Delete your account",
  deleteAccountLede: "You can delete your app account yourself. Your clinical records stay with the clinic.",
  deleteAccountCta: "Delete my account",
  deleteAccountConfirmTitle: "Delete your account?",
  deleteAccountConfirmBody: "This can’t be undone. Here’s what happens:",
  deleteAccountPoint1: "Right away: you are signed out and can’t sign in again.",
  deleteAccountPoint2:
    "Within 30 days: your sign-in identity and any device notification tokens are removed.",
  deleteAccountPoint3: "Your clinical records (visits, photos, prescriptions) stay with the clinic.",
  deleteAccountConfirmYes: "Yes, delete my account",
  deleteAccountBusy: "Deleting…",
  deleteAccountFail: "Couldn’t delete the account — try again, or contact your clinic.",

  // Visits, notifications, advice and medicines
  upcomingNote: "All times are the clinic’s local time.",
  chipRequested: "Requested",
  pushDeniedHint: "Notifications are blocked — allow them for this site in your browser’s settings.",
  pushRecheckBtn: "Check again",
  adviceGroupTitle: "Advice",
  medDoseLabel: "Dose",
  medHowLabel: "How to take it",
  medDurationLabel: "Duration",
};
