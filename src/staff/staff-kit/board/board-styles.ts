// The look of rows, section heads and small marks that the home screen and the bookings screen share.
import type { CSSProperties } from "react";

const mix = (color: string, percent: number, over = "transparent") =>
  `color-mix(in srgb, ${color} ${percent}%, ${over})`;

/** Always sets each side by itself. If one style used `border` and the other single sides, lines would go missing. */
const borders = (start: string, others: string): CSSProperties => ({
  borderBlock: others,
  borderInlineEnd: others,
  borderInlineStart: start,
});

const rowLine = "1px solid var(--card-line)";

export const rowBase: CSSProperties = {
  display: "flex",
  alignItems: "center",
  gap: 10,
  padding: "8px 12px",
  ...borders(rowLine, rowLine),
  borderRadius: "var(--radius-sm)",
  background: "var(--surface)",
  color: "var(--ink)",
};

/** Agreed name: the title of a section at one end, its number at the other. */
export const sectionHead: CSSProperties = {
  display: "flex",
  alignItems: "center",
  justifyContent: "space-between",
  gap: 10,
};

/** Agreed name. Without spaces between the letters: those of Arabic are joined. */
export const sectionTitle: CSSProperties = {
  color: "var(--ink-soft)",
  fontFamily: "var(--font-ui)",
  fontSize: "var(--text-sm)",
  fontWeight: 700,
  textTransform: "uppercase",
};

export const countPill: CSSProperties = {
  minWidth: 24,
  padding: "2px 8px",
  borderRadius: "var(--radius-pill)",
  background: "var(--chip-bg)",
  color: "var(--ink-soft)",
  fontSize: "var(--text-xs)",
  fontWeight: 700,
  textAlign: "center",
};

export const emptyLine: CSSProperties = {
  padding: "8px 0",
  color: "var(--ink-soft)",
  fontSize: "var(--text-sm)",
};

export const stateChip = (color: string): CSSProperties => ({
  flexShrink: 0,
  padding: "2px 8px",
  border: `1px solid ${mix(color, 35)}`,
  borderRadius: "var(--radius-pill)",
  background: mix(color, 10),
  color: mix(color, 85, "var(--ink)"),
  fontSize: 10,
  fontWeight: 800,
  letterSpacing: "0.04em",
  textTransform: "uppercase",
  whiteSpace: "nowrap",
});

/** Laid over the style of a row whose booking somebody has to deal with. */
export const exceptionRowEdge: CSSProperties = {
  ...borders("3px solid var(--danger)", `1px solid ${mix("var(--danger)", 28)}`),
  background: mix("var(--danger)", 5, "var(--surface)"),
};
