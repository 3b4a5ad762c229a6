// Sends the changes of a booking one after another, so that an arrival that is taken back at once doesn't reach the clinic
// last, and tells people why a change was taken back.
import { useCallback, useRef } from "react";
import { inTurn } from "../../data/offline/writes/in-turn.ts";
import type { Reservation } from "../../data/records/bookings.ts";
import type { Id } from "../../data/records/session.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import type { Lang } from "../../shell/boot/language.ts";
import type { useRowChanges } from "../workspace/reads/use-row-changes.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { wordsOfRefusal } from "../workspace/words-of-refusal.ts";
import type { WriteBooking } from "./board.ts";

/** By the clinic's word for it: what a colleague or the patient has done with the booking meanwhile. */
const MEANWHILE: Record<Lang, Record<string, string>> = {
  en: {
    not_booked: "Not saved — this booking has been changed in the meantime",
    booking_is_canceled: "Not saved — this booking has been canceled in the meantime",
    booking_is_completed: "Not saved — this visit has ended in the meantime",
    already_approved:
      "Not saved — a colleague has reviewed this booking in the meantime. You can cancel it in the list of its day",
  },
  ar: {
    not_booked: "لم يُحفظ — تغيّر هذا الحجز في هذه الأثناء",
    booking_is_canceled: "لم يُحفظ — أُلغي هذا الحجز في هذه الأثناء",
    booking_is_completed: "لم يُحفظ — انتهت هذه الزيارة في هذه الأثناء",
    already_approved: "لم يُحفظ — راجع أحد زملائك هذا الحجز في هذه الأثناء. يمكنك إلغاؤه من قائمة يومه",
  },
};

/** Then other bookings may stand at the same time as before no more, or only now. */
const takesOrFreesTime = ({ slotStart, assignedClinicianId, status }: Partial<Reservation>): boolean =>
  slotStart !== undefined ||
  assignedClinicianId !== undefined ||
  status === "canceled" ||
  status === "no_show";

export function useChangesInTurn(
  change: ReturnType<typeof useRowChanges<Reservation>>["change"],
  reload: () => Promise<unknown>,
): WriteBooking {
  const { lang, isAr, t, showFailure, closeFailure } = useStaff();
  const failedId = useRef<Id>(null);
  return useCallback(
    async (id, patch, send, whyRefused) => {
      const sendInTurn = () => {
        // Arrivals are stored on this device before they are sent. That must not wait, because the page may be closed.
        let answer = patch.status === "arrived" ? send() : null;
        const begun = inTurn(`booking ${id}`, async () => {
          answer ??= send();
          await answer.catch(() => {});
        });
        return answer ?? begun.then(() => answer);
      };
      if (failedId.current === id) closeFailure();
      const { outcome, error, row } = await change(id, patch, sendInTurn);
      if (outcome === "ok") {
        if (takesOrFreesTime(patch)) void reload();
        return true;
      }
      failedId.current = id;
      const { error: code = "" } = ((error as Error | undefined)?.cause ?? {}) as Record<string, string>;
      const why = {
        absent: t.resNotSent,
        unreachable: t.resUnreachable,
        refused: MEANWHILE[lang][code] || whyRefused?.(error) || wordsOfRefusal(error, lang) || t.resReverted,
      };
      // The list may have moved on to other patients.
      const who = row && inLanguage(row.name, row.nameAr, isAr);
      showFailure(who ? `${who}: ${why[outcome]}` : why[outcome]);
      return false;
    },
    [change, reload, lang, isAr, t, showFailure, closeFailure],
  );
}
