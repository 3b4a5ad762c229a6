// What staff write about visits: new pages, and changes of those that are there.
import { useState } from "react";
import type { VisitChanges } from "../../../../data/api/clinic/chart.ts";
import type { Visit } from "../../../../data/records/patients.ts";
import type { DayKey, Id } from "../../../../data/records/session.ts";
import { withSeen } from "../../../../data/seen.ts";
import { hasText, LONG_VISIT_TEXTS, textsOf, type VisitTexts } from "../../../../data/tables/visit-texts.ts";
import { dayOf, instantOf } from "../../../staff-kit/date-picker/days-as-instants.ts";
import {
  hideDeletedVisit,
  showAddedVisit,
  useDeletedVisits,
} from "../../../staff-kit/ledger/ledger-visits.ts";
import { useAddVisit } from "../../../staff-kit/ledger/use-add-visit.ts";
import { whyNotDeleted } from "../../../staff-kit/ledger/why-not-deleted.ts";
import { changedIn, type Edit, knownIn, useEdits } from "../../../staff-kit/sections/use-edits.ts";
import { useDraft } from "../../../workspace/drafts.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { useChart } from "../chart-context.tsx";
import type { NewVisit, NewVisitDraft } from "./use-new-visit.ts";

const COPY = {
  en: {
    added: "Visit page added",
    noComplaint: "Chief complaint required",
    changed: "Visit updated",
    dated: "Date updated",
    deleted: "Visit deleted",
  },
  ar: {
    added: "تمت إضافة الزيارة",
    noComplaint: "الشكوى مطلوبة",
    changed: "تم تحديث الزيارة",
    dated: "تم تحديث التاريخ",
    deleted: "تم حذف الزيارة",
  },
};

/**
 * `pageWrite` and `pageReference` come from the draft's hook, so they outlast the form. `edits`
 * are those of the existing pages: they take over what somebody types while the new page is being
 * saved.
 */
export function useNewPage({ pageReference, pageWrite, saved }: NewVisit, edits: PageWrites["edits"]) {
  const { db, lang, showToast } = useStaff();
  const { patientId, records } = useChart();
  const addVisit = useAddVisit(patientId, records.visits.last);
  const zone = useClinicZone();
  const { busy, save } = pageWrite;
  const copy = COPY[lang];

  async function add(draft: NewVisitDraft): Promise<void> {
    const { type: visitType, day, texts } = draft;
    // Without a text, the first visit has no page.
    const isFirst = records.visits.last?.length === 0;
    // A new category needs a chief complaint, and one of spaces counts as none. A follow-up may be
    // blank if there are visits already; with an empty list, it needs at least one text. While the
    // visits are unread, `isFirst` is false and a blank follow-up passes.
    const isEnough = visitType === "new_category" ? texts.chiefComplaint.trim() : !isFirst || hasText(texts);
    if (!isEnough) return showToast(copy.noComplaint);
    // The day is turned into an instant in the clinic's zone, not the device's, so that it stays
    // the same day for the clinic.
    const page = { ...texts, visitDate: instantOf(day, zone), visitType };
    await save(async () => {
      // Gets two ways to save: `addVisit` for a page that doesn't exist yet, and an update for one
      // known by its id. The update leaves out `visitType`.
      const added = await pageReference.save(page, addVisit, (id, { visitType, ...changes }) =>
        db.updateVisit(id, changes),
      );
      // Without an added visit, the draft stays open with its texts.
      if (!added) return;
      showAddedVisit({ patientId, ...records }, added);
      showToast(copy.added);
      // `saved` compares the draft as sent with the draft as it is now. If "pain" was sent and
      // "pain, left" stands there now, the form closes and the longer text comes back as `newer`.
      const newer = saved(draft);
      if (!newer) return;
      // The sent texts are the starting point and the newer ones are typed over them, in this
      // order, so that only the difference counts as a change still to be saved.
      edits.start(added.id, texts);
      edits.type(newer);
    });
  }

  return { busy, add };
}

export type PageWrites = ReturnType<typeof usePageWrites>;

/**
 * The date and the deletion share one guarded write, and `busy` speaks for these two. Texts are
 * saved through `edits.save` instead.
 */
export function usePageWrites() {
  const { db, lang, showToast } = useStaff();
  const { patientId, records } = useChart();
  const { visits } = records;
  const zone = useClinicZone();
  const { busy, save } = useGuardedWrite();
  const edits = useEdits<VisitTexts>("visit page", LONG_VISIT_TEXTS);
  useDeletedVisits(edits.forget);
  // One object for the whole card, so only one page at a time can have its date changed. `day` is
  // "" while the field is empty.
  const [date, setDate] = useDraft<{ id: Id; day: DayKey | "" } | null>("visit date", null);
  const [asked, setAsked] = useState<Id | null>(null);
  const copy = COPY[lang];

  async function change(id: Id, changes: VisitChanges): Promise<void> {
    const saved = await db.updateVisit(id, changes);
    // What the server answers is laid over the visit, so fields that a colleague has changed show
    // up too if the answer contains them. Failures aren't caught here but reach the save around
    // this call.
    visits.change((all) => all.map((visit) => (visit.id === id ? { ...visit, ...saved } : visit)));
  }

  return {
    busy,
    edits,
    startEdit(visit: Visit): void {
      // Editing a page withdraws an open question about deleting one.
      setAsked(null);
      edits.start(visit.id, textsOf(visit));
    },
    /** Sends only what was changed here: a colleague may have changed the page meanwhile. */
    async saveEdit(id: Id, edit: Edit<VisitTexts>): Promise<void> {
      const changes = changedIn(edit);
      // Nothing was changed, so the edit closes without a request.
      if (Object.keys(changes).length === 0) return edits.cancel(id);
      // If this fails, the edit stays open with what was typed.
      if (!(await edits.save(() => change(id, withSeen(changes, knownIn(edit)))))) return;
      edits.saved(id, edit.fields);
      showToast(copy.changed);
    },

    date,
    startDate: ({ id, visitDate }: Visit) => setDate({ id, day: dayOf(visitDate, zone) }),
    setDay: (day: DayKey | "") => setDate((now) => now && { ...now, day }),
    cancelDate: () => setDate(null),
    async saveDate(): Promise<void> {
      if (!date || !(await save(() => change(date.id, { visitDate: instantOf(date.day, zone) })))) return;
      // Compares by reference. `setDay` makes a new object, so a day picked while the earlier one
      // was being saved keeps the field open and isn't lost.
      setDate((now) => (now === date ? null : now));
      showToast(copy.dated);
    },

    /** The page of which somebody is asked whether to delete it. */
    asked,
    ask: setAsked,
    async remove(id: Id): Promise<void> {
      // The visit is hidden only after the server has removed it. After a failure, the page and
      // the question both stay.
      const isGone = await save(
        async () => {
          await db.removeVisit(id);
          hideDeletedVisit({ patientId, ...records }, id);
        },
        (error) => whyNotDeleted(error, lang),
      );
      if (!isGone) return;
      // If somebody has asked about another page meanwhile, that question stays open.
      setAsked((now) => (now === id ? null : now));
      showToast(copy.deleted);
    },
  };
}
