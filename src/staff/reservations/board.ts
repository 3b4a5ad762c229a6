// What all parts of the appointment book share. The object changes only with the staff or the language, so that a booking's
// row is drawn again only when the booking changes.
import { createContext, useContext } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey, Id, StaffMember } from "../../data/records/session.ts";
import type { NamedStaff } from "../staff-kit/board/booking-state.ts";
import type { QuickAddPrefill } from "./booking-sheet/prefill.ts";

export type Board = {
  /** The clinic's time zone. */
  zone: string;
  /** For names only. */
  staff: NamedStaff[];
  /** To choose from. */
  clinicians: StaffMember[];
  write: WriteBooking;
  /** Reads the bookings and the alerts again. */
  relist: () => Promise<void>;
  /** Only one thing is open over the page: the next one takes its place. */
  open: (next: Opened) => void;
  close: () => void;
  /** Shows the day, scrolls to the booking and marks it for a moment. */
  reveal: (id: Id, day: DayKey) => void;
};

/**
 * Shows the patch at once and sends it. `send` answers what the clinic has saved of the booking, or null if it refused.
 * Answers whether it was saved; if not, the patch is taken back and people are told. `whyRefused` has the words for
 * refusals that have a reason of their own.
 */
export type WriteBooking = (
  id: Id,
  patch: Partial<Reservation>,
  send: () => Promise<Partial<Reservation> | null>,
  whyRefused?: (error: unknown) => string | null | undefined,
) => Promise<boolean>;

export type Opened =
  | { what: "sheet"; prefill?: QuickAddPrefill }
  /** With `isToMove` its form for another time is open. */
  | { what: "edit"; id: Id; isToMove?: boolean }
  | { what: "unarrive"; id: Id }
  | { what: "arriveOtherDay"; id: Id }
  /** The patients of the chosen day, to print a prescription for one of them. */
  | { what: "prescriptions" }
  | { what: "prescription"; booking: Reservation }
  /** To give the booking a file, or another one than it has. */
  | { what: "file"; id: Id; patientId: Id | null }
  | { what: "invoice"; patientId: Id }
  | { what: "notice" }
  | { what: "hours" };

const Context = createContext<Board | null>(null);
export const BoardProvider = Context.Provider;

export function useBoard(): Board {
  const board = useContext(Context);
  if (!board) throw new Error("useBoard must be used inside the appointment book");
  return board;
}
