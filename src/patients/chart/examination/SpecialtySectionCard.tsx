/*
 * Returns null whatever it is given, while its props tie together one examination, the hidden list
 * and the folding state of a card.
 */
import type { SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";
import type { useHiddenSections } from "./hidden-sections.ts";
import type { SectionInstance } from "./section-instances.ts";

type SpecialtySectionCardProps = SectionFold & {
  instance: SectionInstance;
  hidden: ReturnType<typeof useHiddenSections>;
  /** After a duplicate was made. */
  onReveal: (key: string) => void;
};

export function SpecialtySectionCard(_props: SpecialtySectionCardProps) {
  return null;
}
