// The texts of chats, notes and alerts to patients.
import { counted } from "../../../../data/tables/counted.ts";

/**
 * Supplies the wording for chats, notes and alerts to patients, mostly as fixed strings that a
 * screen reads by key. Several texts that look alike promise different things and can't replace
 * each other. chatNoQueries says that there are no chats, while chatLoadFailBody says that nothing
 * could be read, so showing the first after a failed load would hide unread questions.
 * noteDeleteWarn speaks of everyone in the clinic, noteHideWarn only of the reader's own screens.
 * The singular of notifySentTo leaves the number out: one patient gives "Alert sent", five give
 * "Alert sent to 5 patients".
 */
export const messages = {
  // Chats
  chatTabPatients: "Patients",
  chatTabTeam: "Team",
  chatAudAll: "All doctors",
  chatTopic: "Topic",
  chatTopicSchedule: "Schedule",
  chatTopicBilling: "Mx / Billing",
  chatTopicGeneral: "General",
  chatReply: "Reply",
  chatReplyPh: "Reply…",
  chatOpenProfile: "Open profile", // also before ": " and a name
  chatReplyDocOnly: "Read-only — patient replies are sent by clinicians.",
  chatNoQueries: "No patient chats yet — questions from the patient app land here.",
  chatNoNotes: "No clinical notes yet.",
  // The word "open" doesn't change with the number, so a template does without counted: 1 gives "1
  // open" and 7 gives "7 open". Zero gives "0 open" rather than an empty text, so a label that
  // should vanish at zero has to be left out by the code that shows it.
  chatOpenCount: (n: number) => `${n} open`,
  chat1to1: "Direct message",
  chatWriteNote: "Write a note",
  chatCloseNote: "Close",
  chatThreadEmpty: "No messages yet — start the conversation.",
  chatBackToList: "Conversations",
  chatReplyingTo: "Replying to", // before a name
  chatReplyCancel: "Cancel reply",
  chatQuotedMsg: "Quoted message",
  chatClinicSide: "Clinic",
  chatTagsToggle: "Add topic, patient or urgent tag",
  chatTagsToggleClose: "Hide tags",
  chatLoadFailTitle: "Conversations didn’t load",
  chatLoadFailBody:
    "The request didn’t go through, so this is NOT an empty inbox — nothing could be read. Check the connection and try again.",
  chatRetry: "Try again",
  chatLoading: "Loading conversations…",

  // Team messages
  commsPatientLabel: "About patient (optional)",
  commsPlaceholder: "Message…",
  commsSend: "Send",

  // Notes
  noteComposeTitle: "New note",
  noteNoHighlighted: "No highlighted notes yet.",
  noteAllTitle: "All notes",
  noteDelete: "Delete",
  noteDeleteWarn: "This removes the note for everyone in the clinic, and it cannot be undone.",
  noteDeleted: "Note deleted",
  noteDeleteFailed: "Could not delete the note — please try again",
  noteHideMine: "Hide from me",
  noteHideWarn: "This hides it from your own screens only — your colleagues still see it.",
  noteHidden: "Hidden from your screens",
  noteHideFailed: "Could not hide the note — please try again",
  noteHighlight: "Highlight",
  notePinKeep: "Pin",
  noteUnpinKeep: "Unpin",
  notePatientLabel: "For patient",
  noteForReception: "For reception",
  noteShareWith: "Share with…",
  noteShareSearch: "Search the team…",
  noteShareMore: "Show more", // before " · +" and a number
  noteShareNone: "No one on the team matches that.",

  // Lists of notes
  notesQueries: "Notes & queries",
  notesHighlightedTitle: "Highlighted notes",
  notesSubtabOpen: "All notes",
  notesSubtabTitle: "Notes",

  // Alerts to patients
  notifyPatient: "Notify patient",
  notifyTitle: "Send a patient alert",
  notifyLede: "The patient gets it in the patient app.",
  notifyKind: "Type",
  notifyKindUrgent: "Urgent",
  notifyKindNote: "Note",
  notifyKindUpdate: "Update",
  notifyBodyEn: "Message (English)",
  notifyBodyAr: "Message (Arabic)",
  notifyBodyPh: "Write the message…",
  notifyBodyHint: "Either language is enough — the patient sees the one they read in.",
  notifyTarget: "Send to",
  notifyTargetOne: "One patient",
  notifyTargetAll: "All patients",
  notifySearchPh: "Search patients by name or phone…",
  notifyPick: "Pick a patient to notify.",
  notifyClear: "Change",
  notifyAllConfirm: "This will notify every patient who has the patient app. Continue?",
  notifySend: "Send alert",
  notifySending: "Sending…",
  notifySentTo: counted("en", { one: "Alert sent", other: "Alert sent to {n} patients" }),
  notifyNoBody: "Write a message first.",
  notifyFailed: "Could not send the alert.",
};
