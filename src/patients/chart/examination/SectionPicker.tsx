/*
 * Renders nothing: the props settle what a caller has to pass, and the component reads none of
 * them.
 */
import type { useHiddenSections } from "./hidden-sections.ts";
import type { SectionInstance } from "./section-instances.ts";

type SectionPickerProps = {
  instances: SectionInstance[];
  hidden: ReturnType<typeof useHiddenSections>;
  onReveal: (key: string) => void;
  onClose: (key: string) => void;
};

export function SectionPicker(_props: SectionPickerProps) {
  return null;
}
