// Schedules for tests and examples.
import type { SlotStart, StaffSlotGrid } from "../../../data/records/bookings.ts";

/** `starts` are times; a star behind one says taken, a question mark requested, a plus sign after hours. */
export function slotGrid(starts: string, source = "published"): StaffSlotGrid {
  const quarters = starts.split(" ").filter(Boolean).map(startOf);
  const hours = Map.groupBy(quarters, ({ t }) => `${t.slice(0, 2)}:00`);
  return { source, hours: [...hours].map(([time, ofHour]) => ({ key: time, time, quarters: ofHour })) };
}

const startOf = (text: string): SlotStart => ({
  t: text.slice(0, 5),
  taken: text.includes("*"),
  requested: text.includes("?"),
  outside: text.includes("+"),
});
