// The texts of a patient's chart: examination, visits, treatment plan, export.
export const patientChart = {
  // Examination sections
  spForCase: "For this case",
  spAdded: "Added",
  spRemove: "Remove empty section",
  spAddField: "Add panel",
  spFieldLabel: "Panel label",
  spScopePatient: "This profile only",
  spScopeGlobal: "All profiles",
  spFieldEdit: "Edit label",
  spFieldRemove: "Remove panel",
  spFieldRemoveConfirm: "Confirm removal — recorded values are kept",
  spFieldReadOnly: "Read-only — label removed",
  spManage: "Sections",
  spManageHint: "Show or hide sections for this patient.",
  spDup: "Duplicate for a new visit",
  spVisitNo: "Visit", // before a number
  spHideConfirm:
    "This section has recorded data. Hide it from the workspace? The data is kept and can be shown again.",

  // Visit pages and booking a visit
  vd_chief: "Chief complaint",
  vd_dur: "Duration",
  vd_pi: "Present illness…",
  vd_fh: "History related to this complaint…",
  vd_notes: "Notes…",
  vd_date: "Date of visit",
  vdSchedule: "Schedule this visit",
  vdScheduleHint:
    "Books a reservation at the picked time — it appears on the calendar and the home board, and the visit page is created when the patient arrives.",
  vdRecordHint: "Records a visit page dated as entered, without a booking.",
  vdPastDate: "A booking needs a day from today onward.",
  vdBeyondHorizon: "The clinic schedule is published 14 days ahead — beyond that, pick the time manually.",
  vdSlotTaken: "That time is already taken — pick another.",
  vdBook: "Book the visit",
  vdBooked: "Visit booked",
  vdBookFailed: "Couldn’t book — try again",
  vdReason: "Reason for the visit",
  vdUpcoming: "Upcoming",
  vdOpenMx: "Mx",

  // Whose visit it is
  fuSharedVisit: "Shared visit",
  fuPickDoctor: "Dentist",
  fuSharedHint: "Recorded as a shared visit.",
  fuOnMe: "on me", // before a name

  // The chart itself and its export
  pvExportWord: "Export profile (Word)",
  pvExportShort: "Export file",
  pvExportTitle: "Export patient profile",
  pvExportHint: "Choose the sections to include in the Word document.",
  pvExportSelectAll: "Select all",
  pvExportSelectNone: "Clear",
  pvExportGenerate: "Generate file",
  pvExportBusy: "Preparing…",
  pvExportReady: "Word file ready.",
  pvExportError: "Could not create the file. Try again.",
  pvExportNone: "Pick at least one section.",
  pvUsernameCopyAria: "Copy patient portal username",
  pvUsernameCopied: "Username copied",
  pvNotFoundTitle: "This patient file isn’t available",
  pvNotFoundBody:
    "The link may be out of date, or the file belongs to another clinic. Open the patient from your own list.",
  pvLoadFailTitle: "The file didn’t load",
  pvLoadFailBody: "The request didn’t go through. Check the connection and try again.",
  pvRetry: "Try again",
  pvBackToProfiles: "Back to patient files",

  // Stages of the treatment plan
  stagePast: "Past",
  stageCurrent: "Current",
  stageNext: "Next planned",

  // Visits card
  visitsPages: "Repeated visits details",
  visitsNone: "No repeat visits yet — the first visit is kept in “Baseline history” under “Information”.",
  visitsCountAria: "Repeat visits", // before ": " and a number

  // Add buttons of empty cards
  emptyAddVisit: "+ Add a visit",
  emptyAddNote: "+ Add a note",
  emptyAddMx: "+ Add an invoice",
  emptyAddStep: "+ Add a plan step",
  emptyAddBaseline: "+ Fill in baseline history",

  // Editing
  editName: "Edit name",
  editDate: "Edit date",
  editBaselineLabel: "Edit baseline history",
  editDiscarded: "Change not saved",
  editVisit: "Edit",
  deleteVisitConfirm: "Delete this visit permanently?",

  // Saving
  savePatient: "Save patient",
  saveVisit: "Save visit page",

  // Single words
  accCollapse: "Collapse section",
  accExpand: "Expand section",
  advanceConfirm: "Advance the plan? Next → Current, Current → Past.",
  advancePlan: "Advance plan",
  adviceRxTab: "Advice & Rx",
  agePh: "e.g. 34",
  assignTo: "Assign to",
  baselineHistory: "Baseline history",
  category: "Dental condition category",
  categoryPh: "e.g. Orthodontics",
  clinicalNarrative: "Clinical narrative",
  conditionCategoryAdd: "Condition category",
  conditionCategoryPh: "e.g. Orthodontics",
  day: "Day",
  female: "Female",
  fileChooseFolder: "Choose where to save the file",
  fileSaveFailed: "Could not save the file",
  firstVisitTag: "1st visit",
  fullName: "Full name",
  identifiers: "Identifiers",
  identifiersOnly: "Saves with identifiers only.",
  male: "Male",
  manageFilters: "Manage",
  manageFiltersAria: "Manage patient filters",
  mediaAlbumTitle: "Media album",
  mgmtPh: "Review schedule, referrals, medications, special notes…",
  mobile: "Mobile phone",
  noLivePlan: "No plan steps yet.",
  ongoingPlan: "Ongoing plan",
  optional: "optional", // after a label
  page: "Visit", // before a number
  planPanel: "Treatment plan",
  profilesLede: "Find a record by identifier, then open the full clinical profile.",
  referralPh: "Referred by … → to … (optional)",
  referredBy: "Referred",
  sex: "Sex",
  slot: "Slot",
  stepNotesPh: "Focused notes / amendments…",
  stepTitlePh: "Step title (e.g. Alignment phase)…",
  summaryTitle: "Patient summary",
  time: "Time",
  triggerClose: "Close panel",
  yesDelete: "Yes, delete",
};
