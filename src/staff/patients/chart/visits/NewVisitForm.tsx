// Adds a visit: books a follow-up for later, or opens a page for a visit that has taken place.
import { useId } from "react";
import { openedIntoView } from "../../../../kit/into-view.ts";
import { rest } from "../../../../kit/moved-rows.ts";
import { StaffDatePicker } from "../../../staff-kit/date-picker/StaffDatePicker.tsx";
import { ClosedWeekday, PassedTime } from "../../../staff-kit/slot-grid/SlotNotes.tsx";
import { StartsAt } from "../../../staff-kit/slot-grid/StartsAt.tsx";
import { UNCLEAR_BOOKING } from "../../../staff-kit/slot-grid/send-attempt.ts";
import { useSlotOffer } from "../../../staff-kit/slot-grid/use-slot-offer.ts";
import { GlyphButton } from "../../../workspace/glyphs/GlyphButton.tsx";
import { useIsOnline } from "../../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { FollowUpChoices, FollowUpTime } from "./FollowUpFields.tsx";
import styles from "./NewVisitForm.module.css";
import { useFollowUp } from "./use-follow-up.ts";
import type { NewVisit, NewVisitDraft } from "./use-new-visit.ts";
import { type PageWrites, useNewPage } from "./use-visit-writes.ts";
import { VisitTextFields } from "./VisitTextFields.tsx";

/**
 * Titles are keyed by the draft's type, so a new type of visit needs a title in both languages.
 */
const COPY = {
  en: {
    title: { follow_up: "New follow-up", new_category: "New-category visit" },
    offline: "Booking needs a connection.",
  },
  ar: {
    title: { follow_up: "متابعة جديدة", new_category: "زيارة فئة جديدة" },
    offline: "الحجز يحتاج اتصالاً بالإنترنت.",
  },
};

type NewVisitFormProps = {
  newVisit: NewVisit;
  draft: NewVisitDraft;
  /** What somebody types while the new page is being saved goes on here. */
  edits: PageWrites["edits"];
};

/**
 * The form can be longer than a phone's screen. Whoever is at its end when it closes is led back to the top of the visits,
 * where the new one stands.
 */
function leadToAndBack(form: HTMLElement) {
  // This function is used as a ref callback. It stands outside the component so that it stays the
  // same between renders: React then runs it once when the form appears, and its cleanup once when
  // the form goes. An inline function would scroll and rest the form again after each render.
  openedIntoView(form);
  // It proposes a time, and comes to lie under the pointer. The second click of a double click would book that.
  rest(form);
  return () => {
    // React runs this cleanup while the form is still in the page, so it can be measured and its
    // section found. Later there would be neither a position nor an ancestor.
    const { top, bottom } = form.getBoundingClientRect();
    const section = form.closest("[data-acc-section]");
    // Only a form that begins above the screen and still reaches into it leads back: top -300 and
    // bottom 200 does, top 50 doesn't, nor does one that is wholly above. The scroll waits for the
    // next frame, when the form is gone and the section has its new height.
    if (top < 0 && bottom > 0) requestAnimationFrame(() => section?.scrollIntoView());
  };
}

/**
 * The checkbox decides which of two forms is mounted. Both read the day and the texts from the one
 * draft and write back to it, so neither has a copy that could be lost when the other takes its
 * place.
 */
export function NewVisitForm(props: NewVisitFormProps) {
  const { lang, t } = useStaff();
  const { newVisit, draft } = props;
  // Ties the hint to the checkbox as its description. The aria-label keeps the hint, which lies
  // inside the label element, out of the checkbox's name.
  const hintId = useId();
  const title = COPY[lang].title[draft.type];
  return (
    <section ref={leadToAndBack} className={styles.form} aria-label={title}>
      <h4>{title}</h4>
      <label className={styles.toggle}>
        <input
          type="checkbox"
          checked={draft.isBooking}
          aria-label={t.vdSchedule}
          aria-describedby={hintId}
          data-visit-schedule-toggle=""
          onChange={(event) => newVisit.setBooking(event.target.checked)}
        />
        <strong>{t.vdSchedule}</strong>
        <span id={hintId}>{draft.isBooking ? t.vdScheduleHint : t.vdRecordHint}</span>
      </label>
      {draft.isBooking ? <BookingForm {...props} /> : <PageForm {...props} />}
    </section>
  );
}

function DayField({ draft, newVisit }: Omit<NewVisitFormProps, "edits">) {
  const { t } = useStaff();
  // A generated id joins label and picker, so two such fields on one page wouldn't clash.
  const id = useId();
  return (
    <div className={styles.day}>
      <label htmlFor={id}>{t.vd_date}</label>
      <StaffDatePicker
        id={id}
        aria-label={t.vd_date}
        value={draft.day}
        onChange={(day) => newVisit.change({ day })}
        style={{ width: "100%" }}
        dataAttrs={{ "data-visit-date": "" }}
      />
    </div>
  );
}

/**
 * Saves at once what the draft holds, without a slot or a clinician. Changed texts are spread over
 * draft.texts, because texts is handed over as a whole: the changes alone would drop the other
 * fields.
 */
function PageForm({ newVisit, draft, edits }: NewVisitFormProps) {
  const { t } = useStaff();
  // While busy, both Save and Cancel are disabled, so a page that is being saved can't be sent
  // twice or called off from here.
  const { busy, add } = useNewPage(newVisit, edits);
  return (
    <div className={styles.fields}>
      <div className={styles.choices}>
        <DayField draft={draft} newVisit={newVisit} />
      </div>
      <VisitTextFields
        glyphs="vd"
        texts={draft.texts}
        onChange={(changes) => newVisit.change({ texts: { ...draft.texts, ...changes } })}
        isNewCategory={draft.type === "new_category"}
      />
      <div className={styles.buttons}>
        <GlyphButton field="vd:notes" />
        <button
          type="button"
          data-btn="solid"
          data-visit-save=""
          aria-busy={busy}
          disabled={busy}
          onClick={() => void add(draft)}
        >
          {t.saveVisit}
        </button>
        <button type="button" data-btn="back" disabled={busy} onClick={newVisit.cancel}>
          {t.cancel}
        </button>
      </div>
    </div>
  );
}

function BookingForm({ newVisit, draft }: NewVisitFormProps) {
  const { lang, t } = useStaff();
  const isOnline = useIsOnline();
  // The one offer feeds the choices, the time picker, the notices and the Book button, so they
  // can't disagree about the time.
  const offer = useSlotOffer(draft);
  const { busy, book, refusal } = useFollowUp(draft, newVisit, offer);
  const { texts, sent } = draft;
  // Once a booking has been sent, its own start is shown, even if the offer has moved on
  // meanwhile. Before that it is the offer's start, and without one neither note about the start
  // is drawn.
  const start = sent?.booking.slotStart ?? offer.start;
  const slots = { draft, newVisit, offer };

  // The order matters, as one message is shown at a time. Being offline comes first, since it also
  // disables the button. A sent booking comes next and hides what the offer says: nothing while it
  // is under way, then the notice that its outcome is unclear. Only an unsent one reports a taken
  // time, and after that the last refusal.
  function whyNot(): string | null {
    if (!isOnline) return COPY[lang].offline;
    if (sent) return busy ? null : UNCLEAR_BOOKING[lang];
    return offer.isTimeTaken ? t.vdSlotTaken : refusal;
  }
  const fault = whyNot();
  // There are two levels of inert. While busy the whole form is locked, Cancel included. When a
  // sent booking is no longer under way, only the inner fields are locked, so its details can't
  // change but Book and Cancel still work. For the same reason Book then ignores whether the offer
  // has a free start, and asks only for a connection.
  return (
    <div className={styles.fields} inert={busy} data-visit-schedule="">
      <div className={styles.fields} inert={sent !== null && !busy}>
        <input
          data-field=""
          dir="auto"
          name="chiefComplaint"
          aria-label={t.vdReason}
          placeholder={t.vdReason}
          value={texts.chiefComplaint}
          onChange={(event) => newVisit.change({ texts: { ...texts, chiefComplaint: event.target.value } })}
        />
        <div className={styles.choices}>
          <DayField draft={draft} newVisit={newVisit} />
          <FollowUpChoices {...slots} />
        </div>
        {offer.isPast && (
          <p className={styles.notice} data-visit-schedule-past="">
            {t.vdPastDate}
          </p>
        )}
        {offer.isBeyond && (
          <p className={styles.notice} data-visit-schedule-beyond="">
            {t.vdBeyondHorizon}
          </p>
        )}
        {!offer.isPast && <FollowUpTime {...slots} />}
      </div>
      {offer.isManual && offer.clinicianId !== null && (
        <ClosedWeekday day={draft.day} clinicianId={offer.clinicianId} className={styles.notice} />
      )}
      {start && <PassedTime start={start} className={styles.notice} />}
      {start && <StartsAt start={start} />}
      {fault && (
        <p role="alert" className={styles.fault} data-visit-book-error="">
          {fault}
        </p>
      )}
      <div className={styles.buttons}>
        <button
          type="button"
          data-btn="solid"
          data-visit-book=""
          aria-busy={busy}
          disabled={busy || !isOnline || (!sent && (!offer.start || offer.isTimeTaken))}
          onClick={book}
        >
          {t.vdBook}
        </button>
        <button type="button" data-btn="back" onClick={newVisit.cancel}>
          {t.cancel}
        </button>
      </div>
    </div>
  );
}
