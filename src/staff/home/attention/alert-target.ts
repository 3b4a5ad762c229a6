// Where an alert leads: to the chat, the chart or the booking that it is about.
import { noteIdOf } from "../../../data/clinic-data/note-alerts.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Note } from "../../../data/records/chart.ts";
import { type AlertLink, alertLink } from "../../../data/tables/alert-links.ts";
import { linkToBooking } from "../../staff-kit/board/days.ts";

export type HomeAlertTarget = { kind: AlertLink["kind"] | "booking"; path: string };

/** Where the note or the booking of an alert is looked up, and the clinic's time zone. */
type Known = { notes: Note[]; reservations: Reservation[]; areMoreComing: boolean; tz: string };

/** Null when the alert has no screen, or its note or booking is not loaded. */
export function alertTarget(alert: Notification, known: Known): HomeAlertTarget | null {
  const { notes, reservations, areMoreComing, tz } = known;
  const link = alertLink(alert);
  if (link) return link;
  switch (alert.type) {
    case "chat":
      return { kind: "chat", path: "/app/chats?thread=all" };
    case "note": {
      const patientId = notes.find(({ id }) => id === noteIdOf(alert))?.patientId;
      return patientId ? { kind: "profile", path: `/app/profiles/${patientId}?section=notes` } : null;
    }
    case "arrived":
    case "new_booking":
    case "change": {
      const booking = reservations.find(({ id }) => id === alert.ref);
      if (booking) return { kind: "booking", path: linkToBooking(booking, tz) };
      // The appointment book waits for them.
      return areMoreComing ? { kind: "booking", path: `/app/reservations?res=${alert.ref}` } : null;
    }
    default:
      return null;
  }
}
