// The visits after the first: those that are booked, and a page for each that has taken place.
import { flushSync } from "react-dom";
import type { Visit } from "../../../../data/records/patients.ts";
import type { Id } from "../../../../data/records/session.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import badge from "../../../staff-kit/sections/badge.module.css";
import { EmptySectionAdd, SectionAddButton } from "../../../staff-kit/sections/EmptySectionAdd.tsx";
import { SectionCard, type SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";
import { useWithEdited } from "../../../staff-kit/sections/use-with-edited.ts";
import { useVisitDentists } from "../../../staff-kit/use-visit-dentists.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { useChart } from "../chart-context.tsx";
import { NewVisitForm } from "./NewVisitForm.tsx";
import { UpcomingVisits } from "./UpcomingVisits.tsx";
import { useNewVisit } from "./use-new-visit.ts";
import { useOpenPages } from "./use-open-pages.ts";
import { usePageWrites } from "./use-visit-writes.ts";
import { VisitPage } from "./VisitPage.tsx";
import styles from "./VisitsCard.module.css";
import { bookingsOf, upcoming, visitPages } from "./visit-pages.ts";

const COPY = {
  en: { openAll: "Expand all", closeAll: "Collapse all" },
  ar: { openAll: "توسيع الكل", closeAll: "طيّ الكل" },
};

/**
 * One shared array stands in while the visits are unread, so renders before the answer pass on the
 * same reference instead of a new empty list each time.
 */
const NONE: Visit[] = [];

type VisitsCardProps = SectionFold & {
  /** Leads to what was billed for the visit. */
  onOpenMx?: (visitId: Id) => void;
};

/**
 * Whatever isn't `onOpenMx` is the state of the fold and goes to `SectionCard` whole. `newVisit`
 * and `writes` are created here, above both the form and the pages, because a saved form may have
 * to hand text that was typed on to the edit of the page it has just added.
 */
export function VisitsCard({ onOpenMx, ...fold }: VisitsCardProps) {
  const { lang, t } = useStaff();
  const zone = useClinicZone();
  const { patientId, records } = useChart();
  const { visits, reservations, mx, baseline } = records;
  const newVisit = useNewVisit();
  const writes = usePageWrites();
  const bookings = bookingsOf(patientId, reservations.last);
  const booked = upcoming(bookings, zone);
  // Needs `writes` first, since the open edit decides which visit stays in the list after a
  // colleague deletes it. `visitPages` then counts from the oldest: three visits become pages 3, 2
  // and 1, and the last of them drops out if it says nothing beyond the baseline. So `pages` can
  // be empty while `visits` isn't.
  const pages = visitPages(useWithEdited(visits.last ?? NONE, writes.edits.open?.key), baseline.last);
  const openPages = useOpenPages(pages);
  const dentistOf = useVisitDentists(fold.open);
  const copy = COPY[lang];
  const { draft, start } = newVisit;
  // The same ref goes to the button of the empty section and to the first one in the card. Only
  // one of the two is rendered at a time, so the ref follows whichever is there.
  const addButton = useFocusBack(draft !== null);
  const reads = [visits, reservations, mx, records.patient, baseline];
  // An undefined `last` means that nothing has been read yet, which isn't the same as an empty
  // list. Without this check, a patient with visits would look like one without any until the
  // answers arrive.
  const areKnown = reads.every(({ last }) => last !== undefined);

  // A draft alone keeps the card, since the form is shown only inside it.
  if (areKnown && pages.length === 0 && booked.length === 0 && !draft) {
    const addFirst = () => {
      // Renders the opened card at once. Otherwise the ref would still hold the button of the
      // empty section, which disappears with the next render and would take the focus with it.
      flushSync(() => {
        // Only a folded section is toggled: an open one would be folded away, with the new form in
        // it.
        if (!fold.open) fold.onToggleSection();
        start("follow_up");
      });
      // The ref now holds the button in the card. Focusing it leaves the scroll position alone.
      addButton.current?.focus({ preventScroll: true });
    };
    return (
      <EmptySectionAdd
        ref={addButton}
        sectionId="visits"
        role="empty-add-visits"
        label={t.emptyAddVisit}
        onClick={addFirst}
      />
    );
  }
  return (
    <SectionCard
      {...fold}
      title={t.visitsPages}
      badge={
        pages.length > 0 && (
          <span className={badge.count} role="img" aria-label={`${t.visitsCountAria}: ${pages.length}`}>
            {pages.length}
          </span>
        )
      }
      reads={reads}
      data-role="visits-card"
    >
      <div className={styles.tools}>
        <SectionAddButton ref={addButton} label={`+ ${t.addFollowUp}`} onClick={() => start("follow_up")} />
        <SectionAddButton label={`+ ${t.addNewCategory}`} onClick={() => start("new_category")} />
        {pages.length > 1 && (
          <button
            type="button"
            className={styles.toggleAll}
            data-visits-toggleall=""
            data-tap44=""
            onClick={openPages.toggleAll}
          >
            {openPages.areAllOpen ? copy.closeAll : copy.openAll}
          </button>
        )}
      </div>
      {draft && <NewVisitForm newVisit={newVisit} draft={draft} edits={writes.edits} />}
      {booked.length > 0 && <UpcomingVisits bookings={booked} />}
      {pages.map((page) => (
        <VisitPage
          key={page.visit.id}
          page={page}
          dentist={dentistOf(page.visit)}
          isOpen={openPages.isOpen(page.visit.id)}
          onToggle={() => openPages.toggle(page.visit.id)}
          onOpenMx={onOpenMx}
          writes={writes}
        />
      ))}
      {pages.length === 0 && (
        <p className={styles.none} data-visits-empty="">
          {t.visitsNone}
        </p>
      )}
    </SectionCard>
  );
}
