/*
 * Accepts a section's fold props and renders nothing from them.
 */
import type { SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";

export function AdviceRxCard(_props: SectionFold) {
  return null;
}
