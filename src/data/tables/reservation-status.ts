// How a booking stands, and whether one made on the web site has to wait for the clinic's answer.
import type { Reservation } from "../records/bookings.ts";

type Status = Reservation["status"];

export const isPendingRequest = (status: Status): boolean => status === "requested";

/** Whether the booking is on the calendar. Canceled and missed ones are too; callers may have to leave them out. */
export const holdsSlot = (status: Status): boolean => !isPendingRequest(status);

export const isArrivedStatus = (status: Status): boolean => status === "arrived" || status === "completed";

export type WebsiteBookingMode = "request" | "instant";

export const normalizeWebsiteBookingMode = (value: unknown): WebsiteBookingMode =>
  value === "request" ? "request" : "instant";
