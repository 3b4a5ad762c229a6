/*
 * Renders nothing and never calls the `onAdd` it is given.
 */
import type { SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";

export function SummaryCard(_props: SectionFold & { onAdd: () => void }) {
  return null;
}
