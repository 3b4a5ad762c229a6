// The visit that somebody is adding: a page to write on, or a booking for later. It stays when the chart is left.
import { changesOf, isSame } from "../../../../data/is-same.ts";
import type { Visit } from "../../../../data/records/patients.ts";
import type { DayKey } from "../../../../data/records/session.ts";
import { todayKeyInTz } from "../../../../data/tables/clinic-days.ts";
import { NO_TEXTS, type VisitTexts } from "../../../../data/tables/visit-texts.ts";
import { useOneWrite } from "../../../../kit/use-one-write.ts";
import { SLOT_AT_FIRST, type SlotChoice } from "../../../staff-kit/slot-grid/slot-offer.ts";
import { useDraft, useDraftReference } from "../../../workspace/drafts.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { UNDO } from "../../../workspace/undo.ts";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import type { FollowUpAttempt } from "./use-follow-up.ts";

export type NewVisitDraft = {
  type: Visit["visitType"];
  isBooking: boolean;
  day: DayKey;
  texts: VisitTexts;
  slot: SlotChoice;
  /** The booking that was sent and has no answer yet. Until it has one, nobody can change its fields. */
  sent: FollowUpAttempt | null;
};

export type NewVisit = ReturnType<typeof useNewVisit>;

const hasTexts = (draft: NewVisitDraft | null): boolean => draft !== null && !isSame(draft.texts, NO_TEXTS);

export function useNewVisit() {
  const { t, lang, showToast } = useStaff();
  const zone = useClinicZone();
  const [draft, setDraft] = useDraft<NewVisitDraft | null>("new visit", null, hasTexts);
  const pageReference = useDraftReference("new visit: page", draft === null);

  // Not in the form, which may show another kind of visit before the answer is there.
  const pageWrite = useGuardedWrite();
  const bookingWrite = useOneWrite();

  /** A booking is for a day to come, and a page for one that has come. */
  function withDay(next: NewVisitDraft): NewVisitDraft {
    const today = todayKeyInTz(zone);
    const fits = next.isBooking ? next.day >= today : next.day <= today;
    return fits ? next : { ...next, day: today };
  }

  return {
    draft,
    ...{ pageReference, pageWrite },
    bookingWrite,
    /** Opens the form, or changes what it adds: a follow-up is booked at first. What was typed stays. */
    start(type: Visit["visitType"]): void {
      const atFirst = { texts: NO_TEXTS, day: todayKeyInTz(zone), slot: SLOT_AT_FIRST, sent: null };
      setDraft((now) => withDay({ ...(now ?? atFirst), type, isBooking: type === "follow_up" }));
    },
    setBooking: (isBooking: boolean) => setDraft((now) => now && withDay({ ...now, isBooking })),
    change: (changes: Partial<NewVisitDraft>) => setDraft((now) => now && { ...now, ...changes }),
    changeSlot: (changes: Partial<SlotChoice>) =>
      setDraft((now) => now && { ...now, slot: { ...now.slot, ...changes } }),
    /** What was typed can be brought back for a moment. */
    cancel(): void {
      setDraft(null);
      if (!hasTexts(draft)) return;
      showToast(t.editDiscarded, { label: UNDO[lang], run: () => setDraft((now) => now ?? draft) });
    },
    /**
     * Closes the form, unless somebody has begun to add another visit with it meanwhile. Answers what they have typed on
     * since it was sent, or null.
     */
    saved(sent: NewVisitDraft): VisitTexts | null {
      let newer: VisitTexts | null = null;
      setDraft((now) => {
        if (!now) return null;
        const isAnother = now.type !== sent.type || now.isBooking !== sent.isBooking;
        if (isAnother) return { ...now, texts: { ...NO_TEXTS, ...changesOf(sent.texts, now.texts) } };
        if (!isSame(now.texts, sent.texts)) newer = now.texts;
        return null;
      });
      return newer;
    },
  };
}
