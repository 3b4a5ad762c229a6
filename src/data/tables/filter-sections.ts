// The sections under which patient filters stand in a clinic that has made none of its own.
import type { FilterSection } from "../records/patients.ts";

export const DEFAULT_FILTER_SECTIONS: FilterSection[] = [
  { key: "ortho", label: "Orthodontics", labelAr: "تقويم" },
  { key: "resto", label: "Restorative & Caries", labelAr: "حشوات وعلاج التسوس" },
  { key: "endo", label: "Endodontics", labelAr: "علاج الجذور" },
  { key: "perio", label: "Periodontics & Scaling", labelAr: "اللثة والتنظيف" },
  { key: "prostho", label: "Prosthodontics & Cosmetic", labelAr: "تعويضات وتجميل" },
];
