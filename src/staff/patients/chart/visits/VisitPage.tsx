// One visit on the chart: when it was, why the patient came, and what was written.

import type { Id } from "../../../../data/records/session.ts";
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { openedIntoView, unfoldedIntoView } from "../../../../kit/into-view.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { StaffDatePicker } from "../../../staff-kit/date-picker/StaffDatePicker.tsx";
import badge from "../../../staff-kit/sections/badge.module.css";
import parts from "../../../staff-kit/sections/card-parts.module.css";
import { GlyphButton } from "../../../workspace/glyphs/GlyphButton.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { DeleteVisit } from "./DeleteVisit.tsx";
import type { PageWrites } from "./use-visit-writes.ts";
import styles from "./VisitPage.module.css";
import { VisitTextFields } from "./VisitTextFields.tsx";
import type { VisitPage as Page } from "./visit-pages.ts";

/**
 * The type labels are keyed by visitType as it is stored, so both languages need an entry for each
 * type.
 */
const COPY = {
  en: {
    type: { follow_up: "Follow-up", new_category: "New category" },
    noDate: "No date",
    show: "Open",
    hide: "Hide",
  },
  ar: {
    type: { follow_up: "متابعة", new_category: "فئة جديدة" },
    noDate: "بدون تاريخ",
    show: "عرض",
    hide: "إخفاء",
  },
};

type VisitPageProps = {
  page: Page;
  /** Whose visit it is. Empty where nobody has to ask. */
  dentist: string;
  isOpen: boolean;
  onToggle: () => void;
  /**
   * When undefined, the button that opens it is left out.
   */
  onOpenMx: ((visitId: Id) => void) | undefined;
  writes: PageWrites;
};

/**
 * Holds no state of its own: the parent decides whether the page is open, and writes knows which
 * visit is being edited, dated or asked about. Each page compares its id with those, so one shared
 * object serves all the pages.
 */
export function VisitPage(props: VisitPageProps) {
  const { page, dentist, isOpen, onToggle, onOpenMx, writes } = props;
  const { visit, pageNo } = page;
  const { lang, t } = useStaff();
  const zone = useClinicZone();
  const copy = COPY[lang];
  const { id, visitType, visitDate, chiefComplaint, referral } = visit;
  const { open: edit } = writes.edits;
  // The edit's key is a visit id. The fields show even on a folded page, since this doesn't look
  // at isOpen.
  const isEdited = edit?.key === id;
  // The Edit button isn't in the page while the fields are open, so the focus can't stay on it.
  // The hook is told when that is so, and its ref goes on the button that is drawn afterwards.
  const editButton = useFocusBack(isEdited);
  const isAsked = writes.asked === id;
  // The same for Delete: the question takes the place of the whole footer.
  const deleteButton = useFocusBack(isAsked);
  // Both the heading and the article's label, so a screen reader hears the name that is seen.
  const name = `${t.page} ${pageNo}`;

  // Date, texts and deletion are handled apart, so the date editor can stand above open text
  // fields. The question about deletion goes before the footer and shows on a folded page too; the
  // footer needs an open page that isn't being edited. A visit with a date gets undefined for
  // data-missing, which leaves the attribute out, where false would be written as "false" and
  // still match a selector for its presence.
  return (
    <article className={styles.page} aria-label={name} data-visit-page={id}>
      <header className={styles.head}>
        <h4>{name}</h4>
        <button
          type="button"
          className={styles.date}
          title={t.editDate}
          data-missing={!visitDate || undefined}
          data-tap44=""
          onClick={() => writes.startDate(visit)}
        >
          {fmtDMY(visitDate, zone) || copy.noDate} <Icon name="pencil" />
        </button>
        <span className={badge.visit} data-type={visitType}>
          {copy.type[visitType]}
        </span>
        <button
          type="button"
          className={styles.fold}
          aria-expanded={isOpen}
          onClick={({ currentTarget }) => {
            // Toggles first, then hands over the whole article rather than the button, because the
            // text unfolds below the header and it is the article that grows.
            onToggle();
            unfoldedIntoView(currentTarget.closest("article"));
          }}
        >
          {isOpen ? copy.hide : copy.show}
        </button>
      </header>

      {writes.date?.id === id && <DateEditor writes={writes} day={writes.date.day} />}

      {isEdited ? (
        <div ref={openedIntoView} className={styles.edit}>
          <VisitTextFields
            glyphs="ve"
            texts={edit.fields}
            onChange={writes.edits.type}
            autoFocus
            isNewCategory={visitType === "new_category"}
          />
          <div className={styles.buttons}>
            <GlyphButton field="ve:notes" />
            <button
              type="button"
              data-btn="solid"
              aria-busy={writes.edits.busy}
              disabled={writes.edits.busy}
              onClick={() => void writes.saveEdit(id, edit)}
            >
              <Icon name="tick" /> {t.save}
            </button>
            <button type="button" data-btn="back" onClick={() => writes.edits.cancel(id)}>
              {t.cancel}
            </button>
          </div>
        </div>
      ) : (
        <>
          {referral && (
            <p className={styles.referral} {...AUTO_DIR}>
              {t.referredBy} · <bdi>{referral}</bdi>
            </p>
          )}
          {chiefComplaint && (
            <p className={styles.complaint} {...AUTO_DIR}>
              {chiefComplaint}
            </p>
          )}
          {isOpen && <Written visit={visit} />}
          {isOpen && dentist && (
            <p className={styles.dentist} {...AUTO_DIR}>
              {dentist}
            </p>
          )}
        </>
      )}

      {isAsked ? (
        <DeleteVisit visit={visit} writes={writes} />
      ) : (
        isOpen &&
        !isEdited && (
          <footer className={styles.actions}>
            <button
              ref={editButton}
              type="button"
              className={parts.action}
              onClick={() => writes.startEdit(visit)}
            >
              {t.editVisit}
            </button>
            {onOpenMx && (
              <button
                type="button"
                className={parts.action}
                title={t.mxTitle}
                data-role="visit-open-mx"
                onClick={() => onOpenMx(id)}
              >
                {t.vdOpenMx}
              </button>
            )}
            <button ref={deleteButton} type="button" className={parts.remove} onClick={() => writes.ask(id)}>
              {t.delete}
            </button>
          </footer>
        )
      )}
    </article>
  );
}

/**
 * Shows what is hidden on a folded page. The complaint and the referral aren't here, as the page
 * shows them folded or open.
 */
function Written({ visit }: { visit: Page["visit"] }) {
  const { t } = useStaff();
  const { duration, presentIllness, focusedHistory, notes } = visit;
  // Empty texts are skipped inside map, not filtered out before it, so each keeps its index as its
  // key: notes has key 2 even when the other two are empty. The bdi element keeps a duration in
  // the other writing direction from reordering the label before it.
  return (
    <>
      {duration && (
        <p className={styles.duration} {...AUTO_DIR}>
          {t.vd_dur}: <bdi>{duration}</bdi>
        </p>
      )}
      {[presentIllness, focusedHistory, notes].map(
        (text, place) =>
          text && (
            // biome-ignore lint/suspicious/noArrayIndexKey: each text has its place
            <p key={place} className={styles.text} {...AUTO_DIR}>
              {text}
            </p>
          ),
      )}
    </>
  );
}

/**
 * Works on the day held in writes.date, not on the visit's own date, so Cancel has nothing to undo
 * on the visit. The day may be cleared, and the header has words for a visit without one.
 */
function DateEditor({ writes, day }: { writes: PageWrites; day: string }) {
  const { t } = useStaff();
  // The editor is mounted only while this visit's date is being changed, so the ref brings it into
  // view each time it opens. Save waits on writes.busy, whereas the text fields wait on
  // writes.edits.busy.
  return (
    <div ref={openedIntoView} className={styles.buttons}>
      <StaffDatePicker aria-label={t.vd_date} value={day} onChange={writes.setDay} allowClear />
      <button
        type="button"
        data-btn="solid"
        aria-busy={writes.busy}
        disabled={writes.busy}
        onClick={() => void writes.saveDate()}
      >
        <Icon name="tick" /> {t.save}
      </button>
      <button type="button" data-btn="back" onClick={writes.cancelDate}>
        {t.cancel}
      </button>
    </div>
  );
}
