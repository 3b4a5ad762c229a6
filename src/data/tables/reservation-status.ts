// How a booking stands, and whether one made on the web site has to wait for the clinic's answer.
import type { Reservation } from "../records/bookings.ts";

type Status = Reservation["status"];

export const isPendingRequest = (status: Status): boolean => status === "requested";

/** Stands on the calendar. So do canceled and missed bookings: who must not count them leaves them out. */
export const holdsSlot = (status: Status): boolean => !isPendingRequest(status);

export const isArrivedStatus = (status: Status): boolean => status === "arrived" || status === "completed";

export type WebsiteBookingMode = "request" | "instant";

export const normalizeWebsiteBookingMode = (value: unknown): WebsiteBookingMode =>
  value === "request" ? "request" : "instant";
