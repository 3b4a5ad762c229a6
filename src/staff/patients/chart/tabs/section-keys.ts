// The chart's sections by key, and the tab on which each of them stands. Examinations have keys like "sp:ortho".

export const CHART_TABS = ["info", "exam", "care"] as const;
export type ChartTab = (typeof CHART_TABS)[number];

/** The keys of the sections that are shown now, by tab. */
export type LiveSections = Record<ChartTab, string[]>;

export const FIXED_SECTIONS = {
  info: ["baseline", "bl:med", "bl:fsh", "notes"],
  care: ["advice", "mx", "visits"],
};

/** Names that links from outside use. */
const ALIASES: Record<string, string | undefined> = { dates: "visits", billing: "mx" };

export function tabOfSection(key: string): ChartTab {
  if (key.startsWith("sp:")) return "exam";
  return FIXED_SECTIONS.care.includes(key) ? "care" : "info";
}

/** The section with this field of the chart's text editor; empty for a field that stands above all tabs. */
export function sectionOfField(key: string): string {
  if (key.startsWith("sp:")) return key.slice(0, key.indexOf("."));
  return /^(id|cc):|^(drugAllergy|management)$/.test(key) ? "" : "baseline";
}

/** Null when there is no such section. Without `live`, any examination may be one. */
export function resolveSectionKey(key: string | null | undefined, live?: LiveSections): string | null {
  const name = ALIASES[key ?? ""] ?? key;
  if (!name) return null;
  if (name.startsWith("sp:")) return live && !live.exam.includes(name) ? null : name;
  return [...FIXED_SECTIONS.info, ...FIXED_SECTIONS.care].includes(name) ? name : null;
}
