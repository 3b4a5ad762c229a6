// Which teeth the chart draws, and in which rows.
import type { ToothRecord } from "../../../../data/records/chart.ts";
import type { Dentition } from "../../../../data/tables/chart-constants.ts";
import {
  FDI_PERMANENT_LOWER,
  FDI_PERMANENT_UPPER,
  FDI_PRIMARY_LOWER,
  FDI_PRIMARY_UPPER,
  permanentCounterpart,
  primaryCounterpart,
} from "../../../../data/tables/teeth.ts";

/** What is charted, by tooth. */
export type ToothMarks = ReadonlyMap<string, ToothRecord>;
/** By permanent tooth: which one of the pair somebody has chosen to see in its place. */
export type ChosenTeeth = Readonly<Record<string, "primary" | "permanent">>;

const THUMB_PX = 44;

/**
 * The upper rows come first, and there are as many lower ones. An arch is drawn in one row, or else in halves or quarters,
 * so that a thumb can hit every tooth.
 */
export function toothRows(dentition: Dentition, width: number): string[][] {
  const arches =
    dentition === "primary"
      ? [FDI_PRIMARY_UPPER, FDI_PRIMARY_LOWER]
      : [FDI_PERMANENT_UPPER, FDI_PERMANENT_LOWER];
  return arches.flatMap((arch) => {
    const lengths = [arch.length, Math.ceil(arch.length / 2), Math.ceil(arch.length / 4)];
    const fitting = lengths.find((length) => width / length >= THUMB_PX) ?? lengths[2];
    const length = width === 0 ? arch.length : (fitting as number);
    return Array.from({ length: Math.ceil(arch.length / length) }, (_, row) =>
      arch.slice(row * length, (row + 1) * length),
    );
  });
}

/** While teeth are changing, a permanent tooth's place shows the primary one if that is the one that is charted. */
export function toothInSlot(
  slot: string,
  dentition: Dentition,
  marks: ToothMarks,
  chosen: ChosenTeeth,
): string {
  const primary = dentition === "mixed" ? primaryCounterpart(slot) : null;
  if (!primary) return slot;
  const isPrimary = chosen[slot] ? chosen[slot] === "primary" : marks.has(primary) && !marks.has(slot);
  return isPrimary ? primary : slot;
}

/** Charted teeth that the drawing doesn't show: a patient's milk teeth once they are 13, or one whose place shows the other. */
export function undrawnMarks(dentition: Dentition, marks: ToothMarks, chosen: ChosenTeeth): ToothRecord[] {
  const slots = toothRows(dentition, 0).flat();
  const drawn = slots.map((slot) => toothInSlot(slot, dentition, marks, chosen));
  return [...marks.values()].filter(({ tooth }) => !drawn.includes(tooth));
}

/** The other tooth that has the same place; null for molars that have none. */
export const otherInSlot = (tooth: string): string | null =>
  permanentCounterpart(tooth) ?? primaryCounterpart(tooth);
