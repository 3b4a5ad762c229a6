import type { SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";
import type { SectionInstance } from "./section-instances.ts";

export function SpecialtySectionCard(_props: SectionFold & { instance: SectionInstance }) {
  return null;
}
