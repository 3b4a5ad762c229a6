/*
 * Renders nothing, whatever fold state the chart hands to it.
 */
import type { SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";

export function NotesCard(_props: SectionFold) {
  return null;
}
