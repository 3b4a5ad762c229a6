// The colour of a note says who sees it.
import type { Note } from "../../../data/records/chart.ts";

const COLORS: Record<Note["visibility"], string> = {
  pinned: "var(--pin)",
  shared: "var(--shared)",
  private: "var(--ink-soft)",
};

export const noteColor = ({ visibility }: Note): string => COLORS[visibility] ?? COLORS.private;
