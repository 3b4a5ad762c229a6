/*
 * Wraps a row change so that a failure ends in a message and the caller just gets true or false.
 * The change reports only the kind of outcome, so the error itself is caught on its way through
 * and kept for choosing the words. A refusal is explained by the most specific text there is, from
 * the clinic's code down to a general sentence.
 */
import { useCallback } from "react";
import type { Reservation } from "../data/records/bookings.ts";
import { wordsOfRefusal } from "../workspace/form-reference.ts";
import type { useRowChanges } from "../workspace/reads/use-row-changes.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import type { WriteBooking } from "./board.ts";

/** By the clinic's word for it: what a colleague or the patient has done with the booking meanwhile. */
const MEANWHILE: Record<"en" | "ar", Record<string, string>> = {
  en: {
    booking_is_canceled: "Not saved — this booking has been canceled in the meantime",
    already_approved:
      "Not saved — a colleague has reviewed this booking in the meantime. You can cancel it in the list of its day",
  },
  ar: {
    booking_is_canceled: "لم يُحفظ — أُلغي هذا الحجز في هذه الأثناء",
    already_approved: "لم يُحفظ — راجع أحد الزملاء هذا الحجز في هذه الأثناء. يمكنك إلغاؤه من قائمة يومه",
  },
};

/** Tells people why a change of a booking was taken back. */
export function useWriteBooking(
  change: ReturnType<typeof useRowChanges<Reservation>>["change"],
): WriteBooking {
  const { lang, t, showFailure } = useStaff();
  return useCallback(
    async (id, patch, send, whyRefused) => {
      // Belongs to a single call, so two bookings written at the same time can't mix up their
      // errors.
      let refusal: unknown;
      const sendOnce = () =>
        send().catch((error) => {
          refusal = error;
          // Thrown on, because a swallowed error would look like a success to the change.
          throw error;
        });
      const outcome = await change(id, patch, sendOnce);
      if (outcome === "ok") return true;
      const { error: code = "" } = ((refusal as Error | undefined)?.cause ?? {}) as Record<string, string>;
      // All three texts are worked out before one is picked, so whyRefused also runs for the other
      // two outcomes and must cope with whatever error there is, or none. For a refusal with the
      // code already_approved, the text above wins over whyRefused.
      const why = {
        absent: t.resNotSent,
        unreachable: t.resUnreachable,
        refused:
          MEANWHILE[lang][code] || whyRefused?.(refusal) || wordsOfRefusal(refusal, lang) || t.resReverted,
      };
      showFailure(why[outcome]);
      return false;
    },
    [change, lang, t, showFailure],
  );
}
