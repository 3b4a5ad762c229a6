// The texts of exports, archives and the recovery key.
import { counted } from "../../../../data/tables/counted.ts";

/**
 * Holds the English wording of exports, archive downloads, recovery keys and restores as one flat
 * object, read by key. A member is a plain string, a function that takes numbers or a day, or the
 * result of counted, which takes a form for one and a form for other numbers with {n} as the place
 * of the number. Some texts depend on each other: dsRkPlaceholder shows 14 groups of 4, which are
 * the 56 characters that dsRkBadLength names, dashes not counted. dsKeyIsBeside and
 * dsRkOneSentence name the same file, "backup key", and dsArchGoOn quotes the label in
 * dsArchResume, so a change to one has to reach the other.
 */
export const dataSecurity = {
  dsExportTitle: "Export",
  dsScope: "Scope",
  scFull: "Full clinic",
  scPatient: "Per patient",
  scRange: "Date range",
  dsPickPatient: "Patient",
  dsFromL: "From",
  dsToL: "To",
  dsRequest: "Prepare backup file",
  dsPreparing: "Preparing your export…",
  dsReadyTag: "Ready",
  dsQueuedTag: "Preparing",
  dsExpiresIn: "expires in", // before a time left
  dsExpiredTag: "Expired",
  dsCopyLink: "Copy link",
  dsCopied: "Link copied",
  dsDownload: "Download .zip backup",
  dsTooLargeForPhone: "This backup is too large for the app. Open Tavrin in a browser and download it there.",
  dsLinkNote:
    "Downloads through your clinic sign-in — never a raw storage link. The window closes after 15 minutes.",
  dsZipNoRestore:
    "The zip file is for reading your data or taking it elsewhere. The clinic can’t be restored from it.",
  dsLostFiles: counted("en", {
    one: "1 of the clinic’s files is not in this backup, because it was already lost or damaged.",
    other: "{n} of the clinic’s files are not in this backup, because they were already lost or damaged.",
  }),
  dsHistory: "Recent exports", // before a number in brackets
  dsFailedTag: "Failed",
  dsExportFailed: "Export failed", // before the reason
  dsSignInsRestoreTitle: "Sign-ins still to give back",
  dsSignInsRestoreNote:
    "These colleagues are on the roster and their records are intact, but they cannot sign in yet. Open Settings → Access control and give each one their sign-in.",
  dsSignInsAllGood: "Everyone on the roster has a sign-in.",
  dsSignInsPatients:
    "Patients keep their accounts and stay signed in to the app. Only if the clinic has moved to a new server do they sign in again, with the same username. A patient who turns out to have two phone numbers can’t sign in until you press “Refresh sign-in” in their file.",
  dsImportTitle: "Import",
  dsResolveFailed: "Couldn’t prepare the file — try again.",
  dsDesktopTag: "Desktop app",
  dsArchTitle: "Full clinic archive",
  dsArchWhy:
    "A full clinic archive can reach tens of gigabytes. A browser can’t resume a download that drops, so this runs in the desktop app.",
  dsArchGetApp: "Get the desktop app",
  dsPhoneTitle: "Backup and restore need a computer",
  dsPhoneWhy:
    "A phone can’t hold or upload a clinic archive. Use the desktop app, or open this page on a computer.",
  dsBrowserLaneNote: "The export above still works in any browser. Restoring a backup needs the desktop app.",
  dsArchNoJob: "Prepare a full archive first, then download it here.",
  dsArchOnItsWay:
    "A newer archive has been requested. It appears here once it is ready. If it never is, the earlier one comes back.",
  dsArchEarlier: "This is an earlier archive. The key of the newer one doesn’t open it.",
  dsArchOtherKey: "The last key that you kept on this computer opens another archive, not this one.",
  dsArchChoose: "Choose a folder and download",
  dsArchPause: "Pause",
  dsArchResume: "Resume",
  dsArchCancel: "Cancel download",
  dsArchPlanning: "Reading the archive…",
  dsArchRunning: "Downloading",
  dsArchWaiting: "Waiting for the connection — then it goes on by itself",
  dsArchServerDown: "The clinic’s server has a problem — this goes on by itself once that is solved",
  dsArchPaused: "Paused — resume any time",
  dsArchDone: "Archive downloaded and verified",
  dsArchCancelled: "Download cancelled — nothing was kept.",
  dsArchCancelledKept: "Download cancelled — what was in the folder before is still there.",
  dsArchSavedIn: "Saved in", // before ": " and a folder
  // The finished count comes first and the full count second: 3 and 12 give "3/12 verified". Both
  // are plain numbers, so the type checker accepts them in the wrong order and the text would then
  // read "12/3 verified". Nothing is checked or rounded here. A total of 0 gives "0/0 verified",
  // so a screen that doesn't know the total yet needs another text, such as dsArchPlanning.
  dsArchVerified: (done: number, total: number) => `${done}/${total} verified`,
  dsArchRetries: counted("en", { one: "1 retry", other: "{n} retries" }),
  // A plain template is enough because the English words stay the same for every number: 1 gives
  // "1 rejected and re-fetched", 4 gives "4 rejected and re-fetched". dsArchRetries just above
  // needs counted, since "retry" becomes "retries". Zero is written out too, as "0 rejected and
  // re-fetched", so leaving the line out when nothing was rejected has to be decided before the
  // call.
  dsArchRefused: (n: number) => `${n} rejected and re-fetched`,
  dsArchNoFolder: "No folder chosen.",
  dsArchFailed: "The download stopped", // before the reason
  dsArchGoOn: "Nothing that has arrived is lost. Press “Resume” to try again.",
  dsArchNotCancelled: "This could not be cancelled. Cancel it again, or press “Resume” to go on.",
  dsArchAgain: "Prepare a new archive",
  dsArchNeedsKey:
    "Only its own recovery key opens this archive. If you don’t have that key, prepare a new archive.",
  dsKeyBeside:
    "Also write the recovery key into the archive’s folder. Whoever has the folder can then open the archive.",
  dsKeyIsBeside: "The recovery key is in the folder too, in the file “backup key”. Notepad opens it.",
  dsKeyNotBeside: "The recovery key could not be written into the folder.",
  dsRkTitle: "Your recovery key",
  dsRkLede: "Write this down or save the file now. It is shown once, and this is that once.",
  dsRkNeverStore:
    "We never store your recovery key. While the export is being built we hold a derived key for this one archive so the job can finish; it is deleted when the archive is ready. After that, only your key opens it.",
  dsRkPermanent: "If you lose this key, this archive can never be opened again — not by you, and not by us.",
  dsRkCannot:
    "We cannot recover it, reset it, or issue a replacement for an archive that has already been made. There is no support path that gets it back.",
  dsRkCopy: "Copy",
  dsRkCopied: "Copied",
  dsRkDownload: "Save as a text file",
  dsRkAck:
    "I have saved my recovery key. I understand that losing it makes this archive permanently unrecoverable.",
  dsRkDone: "Continue",
  dsRkFormatNote: "Crockford characters — the letters I, L, O and U never appear in a key.",
  dsRkFileTitle: "TAVRIN — CLINIC ARCHIVE RECOVERY KEY",
  dsRkFileClinic: "Clinic",
  dsRkFileIssued: "Issued",
  dsRkFileWhatFor:
    "This key opens the clinic archive exported on the date above. It is the only thing that opens it.",
  dsRkUnparseable:
    "We could not verify this key’s check characters. Save it anyway — it is the only copy — and tell us before you rely on it.",
  dsRkLabel: "Recovery key",
  dsRkPlaceholder: "XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXXX",
  dsRkHint:
    "Upper or lower case; spaces, dashes and dots are ignored. The letter U is never used in a key — what looks like U is a V or a 0.",
  dsRkCounting: "characters entered so far", // after two numbers
  dsRkValid:
    "Well formed — the check characters match. Whether it opens this archive is answered when you restore.",
  dsRkBadCheck:
    "This key has a typo: one character is wrong, or two neighbouring characters are swapped. Nothing has been sent and nothing was decrypted.",
  dsRkBadLength: "That is longer than a key. A key is exactly 56 characters — check for a repeated group.",
  dsRkBadU:
    "The letter U is never used in a recovery key — what you read as U is a V, or a 0. Correct it and try again.",
  dsRkBadPadding:
    "That is not a canonical key: its final character carries bits that must be zero, and accepting it would let two different strings mean one key. Re-read the last group.",
  dsRkLaneTitle: "Restore with your key",
  dsRkLaneWhy: "A browser cannot upload an archive this large.",
  dsRkLaneCta: "Enter key",
  dsRkGetApp: "Get the app",
  dsRkOneSentence: "Enter the key supplied with the folder — you’ll find it inside, named backup key.",
  dsRkKeyElsewhere: "If you didn’t have it written into the folder, enter the one that you saved yourself.",
  dsRkStart: "Restore this clinic",
  dsRkReplaces:
    "An archive of the full clinic takes it back to when the archive was made. Whatever was added or changed since is lost. Your colleagues keep their sign-ins and only have to sign in again.",
  /** `day`: when the archive was made, such as "31 December"; empty when that isn't known. */
  dsRkKeepFirst: (day: string) =>
    `To keep what is here now, first prepare and download two archives: one of the full clinic, to go back to, and one of a date range, ${day ? `from ${day} on, that day included` : "from the day on which this archive was made"}, to add afterwards. The second one doesn’t bring back changes to settings, the website or older records: an appointment that was moved or canceled since is booked again at its old time, and its patient gets a reminder.`,
  dsRkLostMeanwhile:
    "Whatever anybody enters between preparing these archives and the end of the restore is lost.",
  dsRkMerges:
    "An archive of one patient or a date range adds what is missing or was deleted. What is here stays as it is.",
  dsRkChartTexts:
    "Only a patient’s archive also puts the texts of their chart back as they were. The allergies, sums, payments and medicines that are here now stay.",
  dsRkBusy: "Opening the archive…",
  dsRkMayBeRestored:
    "The clinic may have been restored all the same. Try again to find out: it is restored only once.",
  dsRkEnded: "The restore has ended. Data & Security says how.", // for somebody who has left the screen
  dsRkSource: "Where the archive is",
  dsRkSrcJob: "This archive",
  dsRkSrcFolder: "A folder on this computer",
  dsRkPick: "Choose the archive folder",
  dsRkPickTitle: "Choose your Tavrin archive folder",
  dsRkOneImport:
    "The clinic takes in one archive at a time. If an import is open in another window or on another device, this one ends it.",
  dsRkEndedByOther:
    "Another import has ended this one, or nothing was sent for a day. Choose the folder to begin again.",
  dsRkNoRoom:
    "The clinic’s server doesn’t take this archive. It has no room for it, or accepts only smaller uploads. Tell whoever runs it.",
  dsRkNotOpened: "No archive was opened. Choose the folder whose name begins with clinic-archive.",
  dsRkUnreached: "The clinic couldn’t be reached. Check the connection, then choose the folder again.",
  dsRkServerDown: "The clinic’s server has a problem. Choose the folder again in a few minutes.",
  dsRkSending: "Sending the archive…",
  dsRkSent: "Archive received and checked.",
  dsRkNeedSend: "Send the archive first.",
  dsRkTaken: "Taken", // before a date
  dsRkRecords: counted("en", { one: "1 record", other: "{n} records" }),
  dsRkFiles: counted("en", { one: "1 file", other: "{n} files" }),
  dsRkOtherClinic: "This is another clinic’s archive. It can’t be restored here.",
  dsRkNotSealed: "No recovery key was issued for this archive. Restore it from the list above instead.",
  dsRkOutOk: "Your clinic is back. The archive opened with your key and every record it held was restored.",
  dsRkMerged: "The archive opened with your key and was restored.", // before `dsRkMerges`
  dsRkOutBadFormat:
    "That is not a well-formed recovery key, so nothing was opened and nothing was written. Check the characters and enter it again.",
  dsRkOutWrongKey:
    "This key is well formed, but it is not the key this archive was sealed with. Nothing was opened. Find the key you were given when this archive was made.",
  dsRkOutCorrupt:
    "Your key is correct — the archive’s own bytes are damaged, incomplete, or belong to a different archive. Retyping the key cannot help. Fetch the archive file again.",
  dsRkOutEmpty:
    "Your key opened the archive and the archive is intact — it simply holds no records. The clinic had nothing to export when it was made.",
  dsRkOutLegacy:
    "This archive was made before recovery keys existed, so no key was ever issued for it and none is needed. Restore it while Tavrin is still running; it cannot be opened without us.",
  dsRkOutManifestInvalid:
    "This file carries no readable recovery record, so we cannot tell which key opens it or whether it is complete. It cannot be restored as it stands.",
  dsRkOutNoRoom:
    "There isn’t enough room on the server for this archive, so nothing was restored and nothing was changed. Try again once there is room.",
  dsRkOutUndetermined:
    "The restore returned an answer we could not read, so we cannot say what happened. Treat nothing as restored. Try again, and tell us if it repeats.",
};
