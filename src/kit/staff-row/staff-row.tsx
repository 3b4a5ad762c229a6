// The common look of the staff's lists: column heads, flat rows that can be pressed, and small chips.
import type { CSSProperties } from "react";
import sheet from "./staff-row.css?inline";

type Density = "comfortable" | "compact";

/** For every row that can be pressed; its list mounts `StaffRowStyle`. */
export const STAFF_ROW_CLASS = "staff-row";

/** Every list mounts it, and React adds the sheet to the page once. */
export const StaffRowStyle = () => (
  <style href="ui2-staff-row" precedence="default">
    {sheet}
  </style>
);

export const staffChipStyle = (color: string, fill: string, borderColor: string): CSSProperties => ({
  display: "inline-block",
  flex: "none",
  maxWidth: "100%",
  padding: "2.5px 8px",
  overflow: "hidden",
  border: `1px solid ${borderColor}`,
  borderRadius: 999,
  background: fill,
  color,
  fontSize: "var(--capitals-size, 9.5px)",
  fontWeight: 800,
  letterSpacing: "var(--capitals-spacing, 0.05em)",
  textOverflow: "ellipsis",
  textTransform: "uppercase",
  verticalAlign: "middle",
  whiteSpace: "nowrap",
});

export const staffHeadBand = (density: Density): CSSProperties => ({
  padding: density === "comfortable" ? "11px 18px" : "6px 18px",
  borderBlockEnd: "1px solid var(--card-line)",
  background: "color-mix(in srgb, var(--ink) 3%, var(--card-bg))",
});

export const staffHeadCell = (textAlign: CSSProperties["textAlign"] = "start"): CSSProperties => ({
  color: "var(--ink-soft)",
  fontSize: "var(--capitals-size, 10px)",
  fontWeight: 800,
  letterSpacing: "var(--capitals-spacing, 0.1em)",
  textAlign,
  textTransform: "uppercase",
});

const ROW_PADDING: Record<Density, { phone: string; desk: string }> = {
  comfortable: { phone: "11px 13px", desk: "12px 18px" },
  compact: { phone: "10px 13px", desk: "4px 18px" },
};

export const staffRowBox = (density: Density, isPhone: boolean): CSSProperties => ({
  width: "100%",
  minHeight: 44,
  padding: ROW_PADDING[density][isPhone ? "phone" : "desk"],
  border: 0,
  borderBlockEnd: "1px solid var(--card-line)",
  borderRadius: 0,
  background: "var(--staff-row-ground, transparent)",
  textAlign: "start",
});
