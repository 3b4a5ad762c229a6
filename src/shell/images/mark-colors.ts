// The colours of marks on images, in the order in which they are offered. Each is a colour of the theme in use.
import type { MarkShape } from "../../data/records/media.ts";

export const MARK_COLORS: Record<MarkShape["color"], string> = {
  cta: "var(--cta)",
  danger: "var(--danger)",
  ok: "var(--ok)",
  ink: "var(--ink)",
};
