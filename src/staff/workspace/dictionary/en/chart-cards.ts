// The texts of the chart's other cards: billing ledger, history, patient app, printing.
export const chartCards = {
  // Billing ledger
  mxTitle: "Mx",
  mxNoVisits: "No visits yet — add the first invoice for this patient.",
  mxNewVisit: "New invoice",
  mxHint: "Management ledger — procedures performed and drugs dispensed, with cost, per visit.",
  mxProcedures: "Procedures done",
  mxDrugs: "Drugs dispensed",
  mxAddProc: "Add procedure", // after a plus sign
  mxAddDrug: "Add drug", // after a plus sign
  mxProcPh: "Procedure performed…",
  mxDrugPh: "Drug dispensed…",
  mxSubtotal: "Visit total",
  mxTotal: "Total",
  billCatalogPriceUnset: "Not priced yet",
  deleteInvoice: "Delete invoice",
  deleteInvoiceConfirm: "Delete this entire invoice and all its items?",

  // History
  blGroupPresent: "Complaint & present illness",
  blGroupMedical: "Medical & drug history",
  blGroupIxTx: "Investigations & treatment — Ix / Tx",
  blGroupFamSoc: "Family & social history",
  blGroupDoctor: "Completed by the doctor",
  blMore: "Show more",
  blLess: "Show less",
  blAllergyAsk: "Allergy not recorded — ask the patient",
  blNkdaValue: "No known drug allergy",
  blNkdaQuick: "Record: no known drug allergy",

  // Patient's sign-in
  pcRefreshSignIn: "Refresh sign-in",
  pcRefreshed:
    "Sign-in refreshed — whoever was signed in is signed out. Username and phone number stay the same.",
  pcRefreshFailed: "Could not refresh the sign-in — please try again",
  pcLoadFailed: "Could not load this patient’s app access",
  pcRetry: "Try again",
  pcPortalLink: "App link",
  pcCopy: "Copy",
  pcCopied: "Link + username copied",

  // Patient app
  portalTitle: "Patient app",
  portalAccess: "App access",
  portalUserLbl: "Username",
  portalStatusLbl: "Status",

  // Handing over a sign-in
  tempTitle: "App sign-in — hand it over once",
  tempHint: "The patient signs in with this username + their registered phone number. No password exists.",
  tempDone: "Done",

  // Printing
  printPick: "Choose what to print",
  printRxSmall: "Print prescription (small)",
  printReportBig: "Print report (large)",
  printRxSub: "A5 · medication list",
  printReportSub: "A4 · full status report",
  printEdit: "Edit",
  printEditSave: "Save changes",
  printEditSaving: "Saving…",
  printEditSaved: "Changes saved",
  printEditFailed: "Could not save the changes.",
  printSaveFirst: "Save your changes first",

  // Pinned sections
  featuredTitle: "Featured",
  featuredMoveTop: "Move to the top",
  featuredMoveBottom: "Move to the bottom",
  featuredMore: "More featured",
  featuredEmpty: "Pin a section with its ☆ to feature it here.",

  // Investigations
  ix: "Ix — Investigations",
  ixHint: "Radiographs, lab results, models, diagnostic findings.",
  ixPh: "X-rays, lab results, findings…",

  // Treatment
  tx: "Tx — Treatment",
  txHint: "The planned and delivered treatment sequence.",
  txPh: "Planned and delivered treatment…",

  // Single words
  issueAccess: "Issue access",
  noAccessLede: "Issue a username so this patient can sign in and follow their treatment.",
  noAccessYet: "No app access yet",
  // The one entry here that is a function, so a screen has to call it: `openLabel(3)` gives "3
  // open". No plural form is chosen, because "open" stays the same after any number, and 0 gives
  // "0 open" rather than an empty text. `ScreenTexts` is derived from these objects, so the Arabic
  // entry must be callable with a number too, and a change to the parameter here reaches both
  // languages and every caller.
  openLabel: (n: number) => `${n} open`,
  pinSection: "Pin to featured",
  queriesTitle: "Patient queries",
  readyTag: "Ready to sign in",
  shareOffNote: "Hidden from the patient — all staff see it here.",
  shareOnNote: "Visible in the patient app.",
  since: "First arrived",
  statusActive: "Active",
  unpinSection: "Unpin from featured",
};
