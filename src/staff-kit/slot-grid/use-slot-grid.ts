// Reads the starts that staff choose from when they book, and reads them again whenever something else is wished.
import { useEffect, useState } from "react";
import { readStaffSlots, type SlotWish } from "../../data/api/staff-slots.ts";
import type { StaffSlotGrid } from "../../data/records/bookings.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";

const ANSWER_MS = 15_000;

export type SlotRead = {
  /** The last answer, also while the next one is awaited. Null before the first and after a failed read. */
  grid: StaffSlotGrid | null;
  isLoading: boolean;
  /** The read of what is wished now has failed. */
  hasFailed: boolean;
  readAgain(): void;
};

type Answer = { question: string | null; grid: StaffSlotGrid | null };

/** While nothing is wished nothing is read, and the last answer stays. */
export function useSlotGrid(wish: SlotWish | null): SlotRead {
  const [round, setRound] = useState(0);
  const [answer, setAnswer] = useState<Answer>({ question: null, grid: null });
  // The wish counts its days from the clinic's today, so after midnight it is another one.
  const today = todayKeyInTz(useClinicZone());
  const question = wish && JSON.stringify({ ...wish, today, round });

  useEffect(() => {
    if (question === null) return;
    let isAwaited = true;
    const take = (grid: StaffSlotGrid | null) => {
      if (isAwaited) setAnswer({ question, grid });
    };
    withinTime(readStaffSlots(JSON.parse(question)), ANSWER_MS).then(take, () => take(null));
    return () => {
      isAwaited = false;
      setAnswer(({ grid }) => ({ question: null, grid }));
    };
  }, [question]);

  const isAnswered = question !== null && answer.question === question;
  return {
    grid: answer.grid,
    isLoading: question !== null && !isAnswered,
    hasFailed: isAnswered && !answer.grid,
    readAgain: () => setRound((rounds) => rounds + 1),
  };
}
