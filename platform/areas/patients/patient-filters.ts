// Filters that a clinic saves to find patients by, and the sections they are sorted into. All of the staff share them.
import {
  FILTER_TEXTS,
  type FilterSection,
  MAX_FILTER_SECTIONS,
  type PatientFilter,
} from "../../../src/data/records/patients.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import {
  anyObject,
  filledText,
  listOf,
  optional,
  readFields,
  readGiven,
  text,
  textOrNull,
  trimmedText,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";

const filterRecords = new Records<PatientFilter>("patientFilters", {
  id: true,
  label: true,
  keywords: true,
  sectionKey: true,
  sortOrder: true,
});

export const patientFilters: Area = {
  name: "patientFilters",
  tables: `
    create table if not exists patientFilters (
      id text primary key, clinicId text not null references clinics (id), label text not null, keywords json not null,
      sectionKey text, sortOrder integer not null, createdAt text not null, archivedAt text
    );
    create index if not exists filtersOfClinic on patientFilters (clinicId);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/patient-filters", ({ who: { clinicId } }) => ({
      filters: filtersOf(platform, clinicId),
      sections: sectionsOf(platform, clinicId),
      migrationPending: false,
    }));
    staff.create("/api/staff/patient-filters", {
      kind: "patient filter",
      make: addFilter,
      read: (call, id) => ({ filter: filterRecords.made(call, id) }),
    });
    staff.patch("/api/staff/patient-filters/:id", (call) => ({
      filter: filterRecords.change(call, call.path.id, readGiven(call.body, filterFields)),
    }));
    staff.delete("/api/staff/patient-filters/:id", (call) => filterRecords.archive(call, call.path.id));
    staff.post("/api/staff/patient-filters/reorder", reorder);
    staff.put("/api/staff/patient-filter-sections", replaceSections);
  },
};

/** `sectionKey` may name a section that was removed: its filters keep the key. */
const filterFields = {
  label: filledText(FILTER_TEXTS.label),
  keywords: listOf(filledText(FILTER_TEXTS.keyword), 1),
  sectionKey: textOrNull(),
};

const filtersOf = (platform: Platform, clinicId: string): PatientFilter[] =>
  filterRecords.list(
    platform,
    "where clinicId = ? and archivedAt is null order by sortOrder, createdAt, rowid",
    clinicId,
  );

const sectionsOf = (platform: Platform, clinicId: string): FilterSection[] =>
  readClinicValue(platform, clinicId, SECTIONS, []);

/** The clinic value that holds the sections. */
export const SECTIONS = "filterSections";

/** The keywords of a filter; none when there is no such filter. */
export function wordsOfFilter(platform: Platform, clinicId: string, id: string): string[] {
  return filterRecords.find(platform, clinicId, id)?.keywords ?? [];
}

/** The keywords of all filters in this section, or, for "-", of those without an existing section. */
export function wordsOfSection(platform: Platform, clinicId: string, key: string): string[] {
  const keys = sectionsOf(platform, clinicId).map((section) => section.key);
  const placeOf = ({ sectionKey }: PatientFilter) =>
    sectionKey !== null && keys.includes(sectionKey) ? sectionKey : NO_SECTION;
  return filtersOf(platform, clinicId)
    .filter((filter) => placeOf(filter) === key)
    .flatMap((filter) => filter.keywords);
}

const NO_SECTION = "-";

function addFilter(call: Call<Staff>): string {
  const { platform, who } = call;
  const last = filtersOf(platform, who.clinicId).at(-1);
  return filterRecords.add(call, {
    ...readFields(call.body, filterFields),
    sortOrder: last ? last.sortOrder + 1 : 0,
    createdAt: platform.clock.iso(),
  });
}

/** Filters that the request doesn't name, such as one that a colleague has just added, come last. */
function reorder({ platform, who, body }: Call<Staff>) {
  const { order } = readFields(body, { order: listOf(text()) });
  const present = filtersOf(platform, who.clinicId).map(({ id }) => id);
  const wanted = new Set(order);
  const known = [...wanted].filter((id) => present.includes(id));
  for (const [sortOrder, id] of [...new Set([...known, ...present])].entries()) {
    platform.store.update("patientFilters", id, { sortOrder });
  }
  const failed = [...wanted].filter((id) => !present.includes(id)).map((id) => ({ id, reason: "not_found" }));
  return { ok: failed.length === 0, failed };
}

/** Some clinics have names from earlier that are longer than the editor takes now, and send them with every save. */
const sectionName = optional(trimmedText(60), "");

const sectionFields = {
  key: optional(filledText(60), undefined),
  label: sectionName,
  labelAr: sectionName,
};

function replaceSections({ platform, who, body, isRepeated }: Call<Staff>): { sections: FilterSection[] } {
  if (isRepeated) return { sections: sectionsOf(platform, who.clinicId) };
  const { sections: rows } = readFields(body, { sections: listOf(anyObject, 0, MAX_FILTER_SECTIONS) });
  const sections = rows.map((row): FilterSection => {
    const { key = crypto.randomUUID(), label, labelAr } = readFields(row, sectionFields);
    if (!label && !labelAr) throw badRequest("label");
    return { key, label, labelAr };
  });
  const keys = new Set(sections.map(({ key }) => key));
  if (keys.size < sections.length || keys.has(NO_SECTION)) throw badRequest("key");
  writeClinicValue(platform, who.clinicId, SECTIONS, sections);
  return { sections };
}
