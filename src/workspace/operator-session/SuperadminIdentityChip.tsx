/*
 * Draws nothing, whatever it is given; the props only bind callers.
 */
import type { StaffTexts } from "../dictionary/en.ts";

type ChipProps = { seatName?: string; role?: string; isAr: boolean; t: StaffTexts };

export const SuperadminIdentityChip = (_: ChipProps) => null;
