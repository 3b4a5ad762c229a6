// The times of a day with their notes, and the after-hours times below them.
import { useState } from "react";
import { AfterHoursPanel } from "../../staff/staff-kit/slot-grid/AfterHoursPanel.tsx";
import { SlotGrid } from "../../staff/staff-kit/slot-grid/SlotGrid.tsx";
import {
  DefaultHoursNote,
  ReadAgain,
  RequestedLegend,
  ScheduleState,
} from "../../staff/staff-kit/slot-grid/SlotNotes.tsx";
import { slotGrid } from "../../staff/staff-kit/slot-grid/slot-grid-fixture.ts";
import type { SlotRead } from "../../staff/staff-kit/slot-grid/use-slot-grid.ts";

/**
 * Puts the parts of the slot grid on one page, fed with fixed reads instead of the clinic's
 * schedule. The day's grid and the after-hours panel share one picked time, so picking in either
 * replaces the choice in the other. The schedule's state is drawn twice, at rest and loading.
 */
const COPY = {
  en: { readAgain: "Could not read — try again." },
  ar: { readAgain: "تعذّر القراءة — أعد المحاولة." },
};

const grid = slotGrid("09:00* 09:15* 09:30 09:45 10:00? 10:15 10:30 10:45* 11:00 11:15", "default");
/**
 * A read that is over and did not fail; each example spreads it and adds its grid.
 */
const still = { isLoading: false, hasFailed: false, readAgain: () => {} };
const schedule: SlotRead = { ...still, grid: { ...grid, teamFilter: "doctor" } };
const afterHours: SlotRead = { ...still, grid: slotGrid("20:45+ 21:00+ 21:15+* 21:30+") };

export function SlotGrids({ isAr }: { isAr: boolean }) {
  const [picked, setPicked] = useState("09:45");
  const [isOpen, setOpen] = useState(true);
  // `as const` keeps `quarterMark` a literal type instead of any string.
  const pick = { picked, onPick: setPicked, quarterMark: "data-quarter" } as const;
  return (
    <>
      <ScheduleState slots={schedule} />
      <ScheduleState slots={{ ...schedule, isLoading: true }} />
      <SlotGrid hours={grid.hours} {...pick} />
      <DefaultHoursNote slots={schedule} />
      <RequestedLegend grids={[grid]} />
      <ReadAgain slots={schedule}>{COPY[isAr ? "ar" : "en"].readAgain}</ReadAgain>
      <AfterHoursPanel
        isOpen={isOpen}
        onToggle={() => setOpen(!isOpen)}
        slots={afterHours}
        mark={() => ({})}
        {...pick}
      />
    </>
  );
}
