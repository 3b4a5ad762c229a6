// What a patient reads of their medicines, their dentist's advice and their photos, in the page's language as far as the
// clinic has written in it.
import type { SharedAdvice, SharedImage, SharedRegimen } from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { dayKeyInTz } from "../../data/tables/clinic-days.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { formatRegimen } from "../../data/tables/regimens-for-patients.ts";
import { takenSince } from "../../data/tables/regimens-taken-since.ts";
import { isTimeOver } from "../../data/tables/regimens-time-over.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { formatDayFull } from "../portal-dates.ts";

/** On a phone the heading of the earlier ones is soon out of sight, so each says that its time is over. */
const COPY = {
  en: { since: "since {day}", over: "from {day}, now over" },
  ar: { since: "منذ {day}", over: "من {day}، وانتهت المدة" },
};

export type MedicationRow = {
  id: Id;
  drug: string;
  strength: string;
  /** Dose, times, way, length and beginning, as far as they are known. */
  how: string[];
  instructions: string;
  /** The time that the dentist has written for it is over. */
  isOver: boolean;
};

export function medicationRow(regimen: SharedRegimen, isAr: boolean, zone: string): MedicationRow {
  const { drug, strength, dose, schedule, timing, route, duration, instructions } = formatRegimen(
    regimen,
    isAr,
  );
  const isOver = isTimeOver(regimen, zone);
  const copy = isAr ? COPY.ar : COPY.en;
  const since = takenSince(regimen);
  const day = since && formatDayFull(dayKeyInTz(since, zone), isAr);
  return {
    id: regimen.id,
    drug: drug || (isAr && regimen.drugNameAr) || regimen.drugName,
    strength,
    how: [
      ...[dose, schedule, timing, route, duration],
      day && (isOver ? copy.over : copy.since).replace("{day}", day),
    ].filter(Boolean),
    instructions,
    isOver,
  };
}

const KINDS_IN_ORDER = {
  post_op: "kindPostOp",
  treatment: "kindTreatment",
  condition: "kindCondition",
  routine: "kindRoutine",
  warning: "kindWarning",
} as const satisfies Record<SharedAdvice["kind"], keyof PortalTexts>;

export type AdviceGroup = {
  kind: SharedAdvice["kind"];
  label: string;
  items: { id: Id; title: string; body: string }[];
};

export function adviceGroups(advice: readonly SharedAdvice[], isAr: boolean, t: PortalTexts): AdviceGroup[] {
  const kinds = Object.keys(KINDS_IN_ORDER) as SharedAdvice["kind"][];
  return kinds
    .map((kind) => ({
      kind,
      label: t[KINDS_IN_ORDER[kind]],
      items: advice
        .filter((card) => card.kind === kind)
        .map((card) => ({
          id: card.id,
          title: inLanguage(card.titleEn, card.titleAr, isAr),
          body: inLanguage(card.bodyEn, card.bodyAr, isAr),
        })),
    }))
    .filter(({ items }) => items.length > 0);
}

export const galleryAlt = (image: SharedImage, isAr: boolean, t: PortalTexts): string =>
  inLanguage(image.caption, image.captionAr, isAr) || t.galleryTitle;

export type TimelineItem = {
  image: SharedImage;
  stage: string;
  date: string;
  caption: string;
  alt: string;
  isLatest: boolean;
};

/** English readers get no Arabic labels here. */
export function timelineItems(images: readonly SharedImage[], isAr: boolean): TimelineItem[] {
  return images.map((image, place) => {
    const stage = (isAr && image.stageLabelAr) || image.stageLabel;
    const date = formatDayFull(image.capturedOn, isAr);
    return {
      image,
      stage,
      date,
      caption: (isAr && image.captionAr) || image.caption,
      alt: [stage, date].filter(Boolean).join(" — "),
      isLatest: place > 0 && place === images.length - 1,
    };
  });
}
