/*
 * Accepts the fold props and onOpenMx, uses none of them and renders nothing.
 */
import type { SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";

export function VisitsCard(_props: SectionFold & { onOpenMx: (visitId: string) => void }) {
  return null;
}
