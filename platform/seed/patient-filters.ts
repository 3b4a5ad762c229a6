// What the staff of the demonstration clinic look for again and again, and how they have sorted it.
import type { FilterSection, PatientFilter } from "../../src/data/records/patients.ts";
import { SECTIONS } from "../areas/patient-filters.ts";
import { writeClinicValue } from "../core/clinic-values.ts";
import type { ClinicWriter } from "./clinic-writer.ts";
import { idsOf } from "./ids.ts";

const id = idsOf("000a");

const sections: FilterSection[] = [
  { key: "ortho", label: "Orthodontics", labelAr: "تقويم" },
  { key: "resto", label: "Restorative & Caries", labelAr: "حشوات وعلاج التسوس" },
  { key: "endo", label: "Endodontics", labelAr: "علاج الجذور" },
  { key: "perio", label: "Periodontics & Scaling", labelAr: "اللثة والتنظيف" },
  { key: "prostho", label: "Prosthodontics & Cosmetic", labelAr: "تعويضات وتجميل" },
];

type Filter = Omit<PatientFilter, "id" | "sortOrder">;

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
  writeClinicValue(platform, clinicId, SECTIONS, sections);
  for (const [sortOrder, filter] of filters.entries()) {
    add("patientFilters", { ...filter, id: id(1 + sortOrder), sortOrder, createdAt: on(-400, "10:30") });
  }
}
