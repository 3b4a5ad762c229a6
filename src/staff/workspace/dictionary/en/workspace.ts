// The texts around every staff screen: navigation, notifications, the account drawer, and words that many screens share.
import { counted } from "../../../../data/tables/counted.ts";

export const workspace = {
  // Navigation
  navHome: "Home",
  navAdd: "Add",
  navProfiles: "Profiles",
  navRes: "Booking",
  navAnalytics: "Analytics",
  navChats: "Chats",
  navSettings: "Settings",
  navResWaiting: counted("en", {
    one: "1 booking request waiting",
    other: "{n} booking requests waiting",
  }),

  // Titles of screens that bring their other texts themselves
  anTitle: "Analytics",
  clinicDayTitle: "Clinic & inventory",
  dsTitle: "Data & Security",
  adminOnlyTag: "Superadmin", // beside the title
  invPageTitle: "Invoices",
  saConsoleKicker: "Platform",
  saConsoleTitle: "Platform console",
  setSecAdminSite: "Site admin",

  // Notifications drawer and archive
  notifChat: "Team chat",
  noteAnchorPrefix: "Note",
  notifPassword: "Password",
  notifArchiveAlertsTitle: "Alerts archive",
  notifMarkDone: "Done",
  notifReply: "Reply",
  notifReplyPh: "Write a reply…",
  notifDone: "Done ✓",
  commsUrgentLabel: "Urgent",
  notifPinnedSection: "Pinned",
  notifOtherSection: "All notifications",
  notifPinnedNone: "Nothing pinned yet. Pin a notification to keep it here.",
  notifPin: "Pin notification",
  notifUnpin: "Unpin notification",
  notifClearAll: "Clear all",
  notifClearAllConfirm: "Clear every notification shown here?",
  notifClearAllYes: "Yes, clear",
  notifArchiveTitle: "Archive",
  notifArchiveLede: "Closed and dismissed notifications — nothing here is deleted.",
  notifArchiveEmpty: "Nothing archived yet.",
  notifArchiveLoading: "Loading…",
  notifArchiveLoadError: "Could not load the archive.",
  notifArchiveRetry: "Retry",
  notifArchiveLoadMore: "Load older",
  notifArchiveFilterType: "Type",
  notifArchiveFilterSender: "Sender",
  notifArchiveAllTypes: "All types",
  notifArchiveAllSenders: "All senders",
  notifArchiveReasonClosed: "Closed",
  notifArchiveReasonDismissed: "Dismissed by you",
  notifGroupExpand: "Show all",
  notifGroupCollapse: "Collapse",

  // Palette of clinical symbols
  glyphTitle: "Clinical symbols",
  glyphBtnAria: "Insert clinical symbol",
  glyphHint: "Inserts at the text cursor of the focused field.",
  glyphClose: "Close",
  glyphTeeth: "Teeth",

  // The palette's tooth numbering
  teethSystem: "Tooth numbering",
  teethFdi: "FDI",
  teethUni: "Universal",
  teethName: "Name",

  // The owner's role switch
  lensClinician: "Clinician",
  lensReceptionist: "Receptionist",
  lensSwitch: "Switch view",

  // Themes, read as "pal" and the theme's id
  palEmerald: "Dark Green",
  palSapphire: "Light Blue",
  palPlum: "Purple",
  palGraphite: "Dark Grey",
  palNavy: "Dark Blue",
  palOnyx: "Onyx",

  // Choosing a theme for the first time
  thPickTitle: "Choose your interface colour",
  thPickNote: "You can change it anytime in Settings.",
  thPickConfirm: "Confirm",
  thPickSkip: "Skip for now",

  // Profile photo
  photoUploading: "Uploading…",
  photoUpdated: "Photo updated",
  photoRemoved: "Photo removed",
  photoTypeError: "Use a JPG, PNG or WEBP image.",
  photoSizeError: "Photo is too large (max 8MB).",
  photoFailed: "Could not update the photo. Try again.",

  // Password requests awaiting a colleague
  pwChangeFailed: "Couldn’t save your profile — please try again.",
  pwReqApprovals: "Password requests",
  pwReqApprove: "Approve",
  pwReqReject: "Reject",
  pwReqAskColleague: "Ask a colleague to approve this.",
  pwReqNoneMsg: "No pending password requests.",
  pwReqNoLongerActionable: "That request is no longer open — the list is now up to date.",
  acReqApproved: "Request approved",
  acReqRejected: "Request rejected",
  acReqFailed: "Could not action the request — please try again",

  // Over the workspace while the operator is at a clinic
  saBannerBrowsingAs: "You are browsing as", // before a name
  saBannerIn: "in", // before a clinic
  saBannerExit: "End impersonation",
  saBannerExpires: "expires in", // before a time left
  saBannerRolePatient: "patient",
  saBannerRoleClinician: "dentist",
  saBannerRoleReception: "reception",
  saBannerRoleAdmin: "subscription admin",
  saRecoveryHint: "This impersonated session got stuck — use “End impersonation” above to recover.",

  // Failures anywhere
  staffSaveFailed: "Not saved — check your connection and try again",
  staffLoadFailed: "Could not load — tap to retry",
  staffRetry: "Try again",

  // Who sees a note, read as "vis_" and the visibility
  vis_private: "Private",
  vis_shared: "Shared",
  vis_pinned: "Pinned",

  // Counted things
  invInvoicesWord: counted("en", { one: "1 invoice", other: "{n} invoices" }),
  invPatientsWord: counted("en", { one: "1 patient", other: "{n} patients" }),
  invLinesWord: counted("en", { one: "1 line", other: "{n} lines" }),

  // Single words
  account: "My account",
  alertArchive: "Archive",
  alertClose: "Close",
  arrivedGotIt: "Got it",
  arStorageWord: "Storage", // before a size
  cancel: "Cancel",
  chatsTitle: "Chats & messages",
  current: "This week",
  delete: "Delete",
  displayName: "Display name",
  experienceAs: "Experience the app as",
  lockSiteDismiss: "Dismiss",
  logout: "Log out",
  m_arrived: "Arrived now",
  m_unread: "Alerts",
  moveDown: "Move down",
  moveUp: "Move up",
  noBookings: "No reservations this day.",
  noPatients: "This clinic has no patients yet.",
  noResults: "No patients match your search.",
  nothingHere: "Nothing scheduled.",
  notifications: "Notifications",
  openProfile: "Open profile",
  openSettings: "Settings →",
  patientProfiles: "Patient profiles",
  previous: "Previous week",
  removePhoto: "Remove photo",
  roleDentist: "Dentist",
  roleReceptionist: "Receptionist",
  save: "Save",
  searchPatients: "Search by name or phone…",
  send: "Send",
  sharedPool: "Shared pool",
  skLoading: "Loading…",
  specialty: "Specialty / department",
  specialtyPh: "e.g. Orthodontics",
  superAdmin: "Super admin",
  /** In place of a number that isn't known. */
  unknownMark: "?",
  uploadPhoto: "Upload photo",
  vitals: "Vitals & Highlights",
  writeNote: "Write a note…",
  addPatient: "Add a patient",
  chatAllStaff: "All staff",
  chatEveryone: "Everyone",
  chatSharedChip: "Shared", // before " · " and a number,
  finTitle: "Finance",
  fullNamePh: "e.g. Sara Ahmed Ali",
  noteOlderTag: "More than a week ago",
  rbUnnamed: "Unnamed patient",
  resRequestedChip: "Awaiting approval",
  resUnassigned: "Unassigned",
  saveChanges: "Save changes",
};
