import { useCallback } from "react";
import type { Reservation } from "../data/records/bookings.ts";
import { wordsOfRefusal } from "../workspace/form-reference.ts";
import type { useRowChanges } from "../workspace/reads/use-row-changes.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import type { WriteBooking } from "./board.ts";

/** Tells people why a change of a booking was taken back. */
export function useWriteBooking(
  change: ReturnType<typeof useRowChanges<Reservation>>["change"],
): WriteBooking {
  const { lang, t, showFailure } = useStaff();
  return useCallback(
    async (id, patch, send, whyRefused) => {
      let refusal: unknown;
      const sendOnce = () =>
        send().catch((error) => {
          refusal = error;
          throw error;
        });
      const outcome = await change(id, patch, sendOnce);
      if (outcome === "ok") return true;
      const why = {
        absent: t.resNotSent,
        unreachable: t.resUnreachable,
        refused: whyRefused?.(refusal) || wordsOfRefusal(refusal, lang) || t.resReverted,
      };
      showFailure(why[outcome]);
      return false;
    },
    [change, lang, t, showFailure],
  );
}
