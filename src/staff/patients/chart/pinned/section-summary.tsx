// What the tile of a pinned section says about it.
import type { ReactNode } from "react";
import type { Baseline } from "../../../../data/records/patients.ts";
import type { Id } from "../../../../data/records/session.ts";
import { TOOTH_STATUSES } from "../../../../data/tables/chart-constants.ts";
import { counted } from "../../../../data/tables/counted.ts";
import { fmtClock, fmtDMY, relDayLabel } from "../../../../data/tables/dates.ts";
import { fmtExactMoney, num } from "../../../../data/tables/money.ts";
import { type SectionInstance, sectionOf } from "../../../../data/tables/section-instances.ts";
import { SPECIALTY_SECTIONS } from "../../../../data/tables/specialty-sections.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { allLinesOf, grandTotal } from "../../../staff-kit/ledger/ledger-lines.ts";
import { visitCount } from "../../../staff-kit/visit-count.ts";
import type { AnyRead } from "../../../workspace/reads/use-read.ts";
import type { StaffContext } from "../../../workspace/staff-context.tsx";
import type { ChartRecords } from "../chart-records.ts";
import { bookingsOf, upcoming, visitPages } from "../visits/visit-pages.ts";
import styles from "./FeaturedStrip.module.css";

/**
 * `counted` picks the form by number: Arabic has separate ones for one, two and few, so 3 notes
 * use `few`.
 */
const COPY = {
  en: {
    noFields: "No fields filled yet",
    baseline: "Baseline on file",
    visits: visitCount.en,
    noVisits: "No visits yet",
    notes: counted("en", { one: "1 note", other: "{n} notes" }),
    noNotes: "No notes yet",
    current: "Now",
    next: "Next",
    living: "Living status",
    empty: "Nothing recorded yet",
  },
  ar: {
    noFields: "لا حقول مملوءة بعد",
    baseline: "السجل الأساسي",
    visits: visitCount.ar,
    noVisits: "لا زيارات بعد",
    notes: counted("ar", {
      one: "ملاحظة واحدة",
      two: "ملاحظتان",
      few: "{n} ملاحظات",
      other: "{n} ملاحظة",
    }),
    noNotes: "لا ملاحظات بعد",
    current: "حالي",
    next: "تالٍ",
    living: "حالة حيّة من الخطة",
    empty: "لا شيء مُسجّل بعد",
  },
};

/**
 * Everything a summary may draw on. It comes in as plain arguments, so the functions here call no
 * hooks and can run in a loop over the pinned keys.
 */
type SummarySources = {
  patientId: Id;
  records: ChartRecords;
  /** The examinations that this chart shows. */
  instances: SectionInstance[];
  staff: Pick<StaffContext, "t" | "lang" | "isAr">;
  zone: string;
};

/** `body` is asked for once all its `reads` have an answer. */
export type SectionSummary = { title: string; reads: AnyRead[]; body: () => ReactNode };

/** Null for a section that this chart doesn't have. */
export function sectionSummary(key: string, sources: SummarySources): SectionSummary | null {
  const { patientId, records, staff, zone } = sources;
  const { baseline, visits, reservations, mx, planSteps, notes, advice, regimens } = records;
  const { t, lang, isAr } = staff;
  const copy = COPY[lang];
  // Examinations vary by chart, so they are looked up apart from the fixed sections below.
  if (key.startsWith("sp:")) return examinationSummary(key, sources);

  // For parts of the history with several fields: the tile quotes the first that isn't blank, in
  // the order given.
  const fromHistory = (title: string, ...fields: (keyof Baseline)[]): SectionSummary => ({
    title,
    reads: [baseline],
    body: () => {
      // The template turns a missing value into an empty string, so `trim` can be called on
      // whatever the field holds. With a blank allergy and "Asthma" in the next field, the result
      // is "Asthma".
      const text = fields.map((field) => `${baseline.last?.[field] ?? ""}`.trim()).find(Boolean);
      return text ? <FreeText>{text}</FreeText> : <Soft>{copy.empty}</Soft>;
    },
  });

  // Built anew on each call, which is cheap because the work waits inside the `body` functions.
  // `reads` must name each record that `body` depends on, or the tile would show an empty state
  // while that record is still loading.
  const summaries: Record<string, SectionSummary | undefined> = {
    baseline: {
      title: t.baselineHistory,
      reads: [baseline],
      body: () => {
        const complaint = baseline.last?.chiefComplaint?.trim();
        return complaint ? <Tagged tag="CC">{complaint}</Tagged> : <Soft>{copy.baseline}</Soft>;
      },
    },
    "bl:med": fromHistory(t.blGroupMedical, "drugAllergy", "pastMedicalSurgical", "systemsReview"),
    "bl:fsh": fromHistory(t.blGroupFamSoc, "socialHistory", "familyHistory"),
    visits: {
      title: t.visitsPages,
      reads: [visits, reservations, baseline],
      body: () => {
        const bookings = bookingsOf(patientId, reservations.last);
        // The next booking takes precedence over the count of past visits. The clinic's zone is
        // passed on so that day, hour and date agree with one another.
        const [booked] = upcoming(bookings, zone);
        if (booked) {
          const { slotStart } = booked;
          return (
            <Facts>
              <b data-role="featured-count">{relDayLabel(slotStart, isAr, zone)}</b>
              <span>{fmtClock(lang, slotStart, zone)}</span>
              <span>{fmtDMY(slotStart, zone)}</span>
            </Facts>
          );
        }
        // Relies on the visits arriving newest first; nothing is sorted here.
        const [newest] = visits.last ?? [];
        if (!newest) return <Soft>{copy.noVisits}</Soft>;
        // As many as the card shows. The very first visit is often only the history itself.
        const pages = visitPages(visits.last ?? [], baseline.last).length;
        // Visits can exist without any page. One visit without texts gives 0 pages and reads "1st
        // visit"; the same visit with notes reads "1 visit".
        const count = pages > 0 ? copy.visits(pages) : t.firstVisitTag;
        return <Counted count={count}>{fmtDMY(newest.visitDate, zone)}</Counted>;
      },
    },
    mx: {
      title: t.mxTitle,
      reads: [visits, mx],
      body: () => {
        const all = visits.last ?? [];
        const ledger = mx.last ?? {};
        // Goes from the visits to the ledger, so entries under an id that isn't in the list add no
        // lines.
        const lines = all.flatMap(({ id }) => allLinesOf(ledger, id));
        // A sum of zero is left out below, while the counts of invoices and lines always show.
        const charged = grandTotal(ledger, all);
        return (
          <Facts>
            {charged > 0 && (
              <span data-money-kind="charged">
                {t.billingCharged} <bdi>{fmtExactMoney(lang, charged)}</bdi>
              </span>
            )}
            <span>{num(lang, t.invInvoicesWord(all.length))}</span>
            <span>{num(lang, t.invLinesWord(lines.length))}</span>
          </Facts>
        );
      },
    },
    summary: {
      title: t.summaryTitle,
      reads: [planSteps],
      body: () => {
        // An archived step no longer stands for its stage: with an archived current step, the tile
        // goes on to the next one.
        const live = (planSteps.last ?? []).filter(({ archivedAt }) => !archivedAt);
        const step =
          live.find(({ stage }) => stage === "current") ?? live.find(({ stage }) => stage === "next");
        // The step is chosen before its title is looked at. A current step with an empty title
        // gives the general text, not the title of the next step.
        if (!step?.title) return <Soft>{copy.living}</Soft>;
        return <Tagged tag={step.stage === "current" ? copy.current : copy.next}>{step.title}</Tagged>;
      },
    },
    notes: {
      title: t.notesQueries,
      reads: [notes],
      body: () => {
        // `toSorted` makes a new array, so the list held in the records keeps its order. Comparing
        // other to one puts the latest `createdAt` first.
        const all = (notes.last ?? []).toSorted((one, other) => other.createdAt.localeCompare(one.createdAt));
        const [newest] = all;
        if (!newest) return <Soft>{copy.noNotes}</Soft>;
        return <Counted count={copy.notes(all.length)}>{newest.body}</Counted>;
      },
    },
    advice: {
      title: t.adviceRxTab,
      reads: [advice, regimens],
      // Names the active, unarchived regimens first, then the unarchived advice. In Arabic an
      // entry without an Arabic name falls back to its other one, and entries with no name at all
      // are dropped, so no separator stands alone.
      body: () => {
        const inUse = (regimens.last ?? []).filter(
          ({ status, archivedAt }) => status === "active" && !archivedAt,
        );
        const given = (advice.last ?? []).filter(({ archivedAt }) => !archivedAt);
        const names = [
          ...inUse.map(({ drugName, drugNameAr }) => (isAr && drugNameAr) || drugName),
          ...given.map(({ title, titleAr }) => (isAr && titleAr) || title),
        ].filter(Boolean);
        return names.length > 0 ? <FreeText>{names.join(" · ")}</FreeText> : <Soft>{copy.empty}</Soft>;
      },
    },
  };
  // A stored key that matches no section ends here as null, and the strip skips it.
  return summaries[key] ?? null;
}

/**
 * The key is `sp:` plus the id of an examination, such as `sp:ortho::v2`. The whole remainder
 * finds the values, while `sectionOf` reduces it to the section that defines the fields.
 */
function examinationSummary(key: string, { records, instances, staff }: SummarySources) {
  const { baseline, patient, sectionLabels } = records;
  const instId = key.slice("sp:".length);
  // All three records decide which examinations `instances` holds, so a missing one can't be told
  // from one not loaded until each has a value.
  const isKnown = baseline.last && patient.last && sectionLabels.last;
  // Until it is known which examinations the chart shows, a tile keeps the place of this one.
  const def =
    instances.find((instance) => instance.key === key)?.def ??
    (isKnown ? undefined : SPECIALTY_SECTIONS.find(({ id }) => id === sectionOf(instId)));
  // Reached when the records are known and the chart lacks this examination, or when its section
  // isn't defined.
  if (!def) return null;
  // Serves the section and its fields alike, since both carry the same pair of labels.
  const inLang = (texts: { labelEn: string; labelAr: string }) =>
    staff.isAr ? texts.labelAr : texts.labelEn;
  // The dental chart keeps its findings in the teeth records, not among the history's values, so
  // it needs other reads and another body.
  if (def.kind === "chart") return teethSummary(inLang(def), records.teeth, staff);
  return {
    title: inLang(def),
    reads: [baseline, sectionLabels],
    body: () => {
      const values = baseline.last?.specialty?.[instId] ?? {};
      // A value of only spaces counts as not filled. The order is that of the definition, so it
      // doesn't depend on which field was filled in first.
      const filled = def.fields.filter((field) => values[field.key]?.trim());
      // Shows up to two values and counts the rest: three filled fields give two values and "+1".
      if (filled.length === 0) return <Soft>{COPY[staff.lang].noFields}</Soft>;
      return (
        <>
          <span className={styles.values}>
            {filled.slice(0, 2).map((field) => (
              <span key={field.key}>
                <span>{inLang(field)}:</span> <bdi {...AUTO_DIR}>{values[field.key]}</bdi>
              </span>
            ))}
          </span>
          {filled.length > 2 && <span className={styles.others}>+{filled.length - 2}</span>}
        </>
      );
    },
  };
}

/** Those that need attention come first. */
const teethSummary = (
  title: string,
  teeth: ChartRecords["teeth"],
  { t, lang }: SummarySources["staff"],
): SectionSummary => ({
  title,
  reads: [teeth],
  body: () => {
    // `toReversed` leaves the shared constant as it is. Two sound teeth, one to watch and one
    // problem give "Problem 1", "Watch 1", "Sound 2"; a status without teeth is dropped.
    const charted = TOOTH_STATUSES.toReversed().flatMap(({ id, label }) => {
      const count = teeth.last?.filter(({ status }) => status === id).length;
      return count ? <span key={id}>{`${t[label]} ${count}`}</span> : [];
    });
    return charted.length > 0 ? <Facts>{charted}</Facts> : <Soft>{COPY[lang].empty}</Soft>;
  },
});

/** One line of elements, the most important first. Those without room are left out, so that no sum or hour is cut. */
const Facts = ({ children }: { children: ReactNode }) => <span className={styles.facts}>{children}</span>;

const Soft = ({ children }: { children: ReactNode }) => <span className={styles.soft}>{children}</span>;

/**
 * For text that people typed: its direction is set apart from that of the page, as an English note
 * may stand in an Arabic one.
 */
const FreeText = ({ children }: { children: ReactNode }) => (
  <span className={styles.soft} {...AUTO_DIR}>
    {children}
  </span>
);

const Tagged = ({ tag, children }: { tag: string; children: ReactNode }) => (
  <>
    <small className={styles.tag}>{tag}</small>
    <FreeText>{children}</FreeText>
  </>
);

/**
 * Without a text after the count, the dot is left out too.
 */
const Counted = ({ count, children }: { count: string; children: ReactNode }) => (
  <>
    <b data-role="featured-count">{count}</b>
    {children && (
      <>
        <span aria-hidden="true">·</span>
        <FreeText>{children}</FreeText>
      </>
    )}
  </>
);
