// The saved filters of the demonstration clinic, and the sections they are sorted into.
import type { PatientFilter } from "../../src/data/records/patients.ts";
import { DEFAULT_FILTER_SECTIONS } from "../../src/data/tables/filter-sections.ts";
import { SECTIONS } from "../areas/patients/patient-filters.ts";
import { writeClinicValue } from "../core/clinic-values.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";

const id = idsOf("000a");

/**
 * The two omitted fields are not written by hand: both follow from a filter's place in the list
 * below.
 */
type Filter = Omit<PatientFilter, "id" | "sortOrder">;

/**
 * Order matters: moving an entry changes both its sortOrder and its id. Keywords come in both
 * languages because some demonstration patients have a category in only one, as karim has only an
 * Arabic one and omar only an English one. A null sectionKey leaves the filter outside every
 * section.
 */
const filters: Filter[] = [
  { label: "تقويم", keywords: ["تقويم", "orthodontic", "aligner"], sectionKey: "ortho" },
  { label: "حشوات وتسوس", keywords: ["حشو", "تسوس", "filling", "caries"], sectionKey: "resto" },
  { label: "علاج عصب", keywords: ["جذور", "عصب", "root canal"], sectionKey: "endo" },
  { label: "التهاب ونزف اللثة", keywords: ["لثة", "لثتي", "gum", "gingivitis"], sectionKey: "perio" },
  { label: "تيجان وجسور", keywords: ["تيجان", "جسور", "crown", "bridge"], sectionKey: "prostho" },
  { label: "أطقم", keywords: ["طقم", "denture"], sectionKey: "prostho" },
  { label: "زراعة", keywords: ["زراعة", "implant"], sectionKey: "prostho" },
  { label: "قشور خزفية", keywords: ["قشور", "veneer"], sectionKey: "prostho" },
  { label: "تبييض", keywords: ["تبييض", "whitening"], sectionKey: "prostho" },
  { label: "أطفال", keywords: ["أطفال", "لبني", "children"], sectionKey: null },
];

export function seedPatientFilters({ platform, clinicId, add, on }: ClinicWriter): void {
  writeClinicValue(platform, clinicId, SECTIONS, DEFAULT_FILTER_SECTIONS);
  for (const [sortOrder, filter] of filters.entries()) {
    // sortOrder counts from 0 and ids from 1, so the first filter gets id(1) with sortOrder 0 and
    // the tenth gets id(10) with sortOrder 9.
    add("patientFilters", { ...filter, id: id(1 + sortOrder), sortOrder, createdAt: on(-400, "10:30") });
  }
}
