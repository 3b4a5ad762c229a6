// What a clinic that hasn't thought about sections usually treats.
import type { FilterSection } from "../records/patients.ts";

export const DEFAULT_FILTER_SECTIONS: FilterSection[] = [
  { key: "ortho", label: "Orthodontics", labelAr: "تقويم" },
  { key: "resto", label: "Restorative & Caries", labelAr: "حشوات وعلاج التسوس" },
  { key: "endo", label: "Endodontics", labelAr: "علاج الجذور" },
  { key: "perio", label: "Periodontics & Scaling", labelAr: "اللثة والتنظيف" },
  { key: "prostho", label: "Prosthodontics & Cosmetic", labelAr: "تعويضات وتجميل" },
];
