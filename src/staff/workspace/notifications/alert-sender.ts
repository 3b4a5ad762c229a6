// Who has written an alert, and what the link to its page is called: all that the home has to load of the notifications' texts.
import { type Notification, WRITTEN_TYPES } from "../../../data/records/alerts.ts";
import { nameFor } from "../../../data/tables/alert-parts.ts";

/** The colleague who wrote the message or the note. Other notifications have no sender. */
export const senderOf = ({ type, toStaffId }: Notification): string | null =>
  WRITTEN_TYPES.includes(type) ? toStaffId : null;

/** Who has written to this person alone. */
export const writerOf = ({ writer = "" }: Notification, isAr: boolean): string => nameFor(writer, isAr);

/** What leads from an alert to the page it is about. */
export const OPEN_LABELS = {
  chat: "homeOpenChat",
  booking: "homeOpenBooking",
  profile: "openProfile",
  requests: "homeOpenRequests",
} as const;
