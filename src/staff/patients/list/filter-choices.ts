// The filters that a person has chosen above the patient list, and which of them apply. One doesn't apply when its
// saved filter or section was deleted, or when its date is only half typed.
import type { PatientSelection } from "../../../data/api/clinic/patients.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { foldText } from "../../../data/tables/search-text.ts";
import { type FilterGroup, GENERAL_SECTION, groupFiltersBySection } from "../filters/group-filters.ts";
import type { ShownFilters } from "../filters/use-patient-filters.ts";
import type { DateGranularity, PatientListSnapshot } from "../list-cache.ts";

export type ListChoices = {
  sex: Patient["sex"] | null;
  filterId: string | null;
  sectionKey: string | null;
  granularity: DateGranularity | null;
  /** As typed: a day, a month or a year. */
  dateValue: string;
};

export type ChangeChoices = (change: Partial<ListChoices>) => void;

export const NO_CHOICES: ListChoices = {
  sex: null,
  filterId: null,
  sectionKey: null,
  granularity: null,
  dateValue: "",
};

export const restoredChoices = (left: PatientListSnapshot): ListChoices => ({
  sex: left.sexFilter,
  filterId: left.activeFilterId,
  sectionKey: left.activeSectionKey,
  granularity: left.dateGranularity,
  dateValue: left.dateValue,
});

/** Whether there is anything to clear, including choices that no longer apply. */
export const hasChoices = ({ sex, filterId, sectionKey, granularity }: ListChoices): boolean =>
  [sex, filterId, sectionKey, granularity].some((choice) => choice !== null);

/** The sections to offer instead of single filters. None when no filter has a section. */
export function offeredSections(pf: ShownFilters, isAr: boolean, generalName: string): FilterGroup[] {
  if (pf.migrationPending || pf.status !== "ready") return [];
  const groups = groupFiltersBySection(pf.filters, pf.sections, isAr, generalName);
  return groups.some(({ key }) => key !== GENERAL_SECTION) ? groups : [];
}

export type Effective = { filterId: string | null; section: FilterGroup | null };

/** A chosen filter applies while the filters are loading. A chosen section applies only once they are there. */
export function effectiveChoices(
  { filterId, sectionKey }: ListChoices,
  pf: ShownFilters,
  groups: FilterGroup[],
): Effective {
  const isThere = pf.status !== "ready" || pf.filters.some(({ id }) => id === filterId);
  return {
    filterId: isThere ? filterId : null,
    section: groups.find(({ key }) => key === sectionKey) ?? null,
  };
}

type DateRange = { from: string; to: string };

/** The first and last day of registration. Null while the date is not complete. */
export function dateFilterRange(granularity: DateGranularity | null, value: string): DateRange | null {
  if (granularity === "day" && /^\d{4}-\d\d-\d\d$/.test(value)) return { from: value, to: value };
  if (granularity === "month" && /^\d{4}-(0[1-9]|1[0-2])$/.test(value)) {
    const [year, month] = value.split("-").map(Number) as [number, number];
    const lastDay = new Date(Date.UTC(2000 + (year % 400), month, 0)).getUTCDate();
    return { from: `${value}-01`, to: `${value}-${lastDay}` };
  }
  if (granularity === "year" && /^\d{4}$/.test(value))
    return { from: `${value}-01-01`, to: `${value}-12-31` };
  return null;
}

/** What to ask the server for. A chosen filter counts instead of its section. */
export function selectionOf(
  { filterId, section }: Effective,
  range: DateRange | null,
): PatientSelection | undefined {
  const sectionKey = section && (section.key === GENERAL_SECTION ? "-" : section.key);
  const saved = filterId ? { filterId } : sectionKey ? { sectionKey } : null;
  return saved || range ? { ...saved, ...range } : undefined;
}

export type Chip = { id: string; label: string };

/** The first `cap` chips, and always the active one. */
export function shownChips(chips: Chip[], activeId: string | null, cap: number): Chip[] {
  const active = chips.findIndex(({ id }) => id === activeId);
  return chips.filter((_, place) => place < cap || place === active);
}

/** The section's filters whose name or keywords contain the typed text. */
export function searchFilters({ filters }: FilterGroup, typed: string): FilterGroup["filters"] {
  const wanted = foldText(typed).trim();
  return filters.filter(({ label, keywords }) =>
    [label, ...keywords].some((text) => foldText(text).includes(wanted)),
  );
}
