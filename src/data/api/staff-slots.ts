// The free times that staff choose from when they book.
import type { StaffSlotGrid } from "../records/bookings.ts";
import type { Id } from "../records/session.ts";
import { readAnswer } from "../requests/api-fetch.ts";
import { staffFetch } from "../requests/staff-fetch.ts";

export type SlotWish = {
  /** Days from the clinic's today. */
  dayOffset: number;
  minutes: number;
  /** Without it the times are those of the whole clinic. */
  clinicianId?: Id | null;
  /** Also the times outside the published hours. */
  outside?: boolean;
};

export async function readStaffSlots(wish: SlotWish): Promise<StaffSlotGrid> {
  const { dayOffset, minutes, clinicianId, outside } = wish;
  const query = new URLSearchParams({ dayOffset: `${dayOffset}`, minutes: `${minutes}` });
  if (outside) query.set("outside", "1");
  if (clinicianId) query.set("clinician", clinicianId);
  const path = `/api/staff/slots?${query}`;
  const response = await staffFetch(path, { cache: "no-store" });
  if (!response.ok) throw new Error(`/slots → ${response.status}`);
  return readAnswer(response, path);
}
