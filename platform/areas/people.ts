// Clinics and the people who work in them: who holds which seat, and the operator's switch into one.
// Signing in asks here what a person may be in the app; the staff routes ask here on every request.
import type { Platform } from "../core/platform.ts";

export type Seat = {
  id: string;
  clinicId: string;
  userId: string;
  role: "clinician" | "receptionist";
};

/** The live seat of the person's own, without any switch. */
export function ownSeat(_platform: Platform, _userId: string): Seat | undefined {
  return undefined;
}

/** The seat the person acts in now: during a live switch of the operator the assumed one, else his own. */
export function effectiveSeat(platform: Platform, userId: string): Seat | undefined {
  return ownSeat(platform, userId);
}

/** Closes the operator's open switches and answers how many there were. */
export function closeSwitches(_platform: Platform, _userId: string): number {
  return 0;
}
