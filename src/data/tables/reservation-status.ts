// How a booking stands, and whether one made on the web site has to wait for the clinic's answer.
import type { Reservation } from "../records/bookings.ts";

type Status = Reservation["status"];

export const isPendingRequest = (status: Status): boolean => status === "requested";

/** Whether the booking is on the calendar. Canceled and missed ones are too; callers may have to leave them out. */
export const holdsSlot = (status: Status): boolean => !isPendingRequest(status);

export const isArrivedStatus = (status: Status): boolean => status === "arrived" || status === "completed";

/** Requests, canceled and missed bookings leave their time to others. */
export const TIME_TAKING: readonly Status[] = ["booked", "arrived", "completed"];

export const MOVABLE: readonly Status[] = ["requested", "booked", "arrived", "no_show"];

export const BOOKING_MODES = ["instant", "request"] as const;
export type WebsiteBookingMode = (typeof BOOKING_MODES)[number];

export const normalizeWebsiteBookingMode = (value: unknown): WebsiteBookingMode =>
  BOOKING_MODES.find((mode) => mode === value) ?? "instant";
