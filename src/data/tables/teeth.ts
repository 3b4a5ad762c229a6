// The words of the tooth chart. A tooth is stored under its two-digit FDI number; the clinic's own numbering is for
// display only.
import type { Dentition } from "./chart-constants.ts";

type Named = { id: string; ar: string; en: string };

const COPY = { en: { unknown: "Unknown condition" }, ar: { unknown: "حالة غير معروفة" } };

// Each arch as the chart draws it, from the patient's right to their left.
export const FDI_PERMANENT_UPPER = teeth("18 17 16 15 14 13 12 11 21 22 23 24 25 26 27 28");
export const FDI_PERMANENT_LOWER = teeth("48 47 46 45 44 43 42 41 31 32 33 34 35 36 37 38");
export const FDI_PRIMARY_UPPER = teeth("55 54 53 52 51 61 62 63 64 65");
export const FDI_PRIMARY_LOWER = teeth("85 84 83 82 81 71 72 73 74 75");

/** In characters. */
export const TOOTH_NOTE_MAX_LEN = 500;

/** A condition that needs surfaces is recorded with those it affects. */
export const TOOTH_CONDITIONS = [
  { id: "caries", ar: "نخر", en: "Caries", needsSurfaces: true },
  { id: "fracture", ar: "كسر", en: "Fracture", needsSurfaces: true },
  { id: "missing", ar: "مفقود", en: "Missing", needsSurfaces: false },
  { id: "impacted", ar: "منطمر", en: "Impacted", needsSurfaces: false },
  { id: "mobility", ar: "قلقلة", en: "Mobility", needsSurfaces: false },
  { id: "restoration_existing", ar: "حشوة قائمة", en: "Existing restoration", needsSurfaces: true },
  { id: "root_canal", ar: "معالجة لبّية", en: "Root canal", needsSurfaces: false },
  { id: "crown", ar: "تاج", en: "Crown", needsSurfaces: false },
  { id: "implant", ar: "زرعة", en: "Implant", needsSurfaces: false },
  { id: "periapical", ar: "آفة ذروية", en: "Periapical lesion", needsSurfaces: false },
  { id: "wear", ar: "تآكل", en: "Wear", needsSurfaces: true },
  { id: "other", ar: "أخرى", en: "Other", needsSurfaces: false },
] as const satisfies readonly (Named & { needsSurfaces: boolean })[];
export type ToothCondition = (typeof TOOTH_CONDITIONS)[number]["id"];

export const TOOTH_PROCEDURE_STATUSES = [
  { id: "planned", ar: "مخطّط", en: "Planned" },
  { id: "completed_here", ar: "أُنجز هنا", en: "Completed here" },
  { id: "existing_other", ar: "قائم من طبيب آخر", en: "Existing (other provider)" },
  { id: "referred", ar: "مُحال", en: "Referred out" },
] as const satisfies readonly Named[];
export type ToothProcedure = (typeof TOOTH_PROCEDURE_STATUSES)[number]["id"];

/** In the order in which surfaces are always written. */
export const TOOTH_SURFACES = [
  { id: "M", ar: "إنسي (M)", en: "Mesial (M)" },
  { id: "O", ar: "إطباقي (O)", en: "Occlusal (O)" },
  { id: "D", ar: "وحشي (D)", en: "Distal (D)" },
  { id: "B", ar: "دهليزي (B/V)", en: "Buccal (B/V)" },
  { id: "L", ar: "لساني/حنكي (L/P)", en: "Lingual (L/P)" },
  { id: "I", ar: "قاطع (I)", en: "Incisal (I)" },
] as const satisfies readonly Named[];
export type ToothSurface = (typeof TOOTH_SURFACES)[number]["id"];

/** Several surfaces at one tap. */
export const SURFACE_COMBOS: readonly { id: string; label: string; surfaces: readonly ToothSurface[] }[] = [
  { id: "O", label: "O", surfaces: ["O"] },
  { id: "MO", label: "MO", surfaces: ["M", "O"] },
  { id: "DO", label: "DO", surfaces: ["D", "O"] },
  { id: "MOD", label: "MOD", surfaces: ["M", "O", "D"] },
  { id: "ALL", label: "MODBL", surfaces: ["M", "O", "D", "B", "L"] },
];

// Universal numbers run along the upper arch and back along the lower one: 1 to 32, for primary teeth A to T.
const universalNumbers = new Map<string, string>();
for (const [i, tooth] of [...FDI_PERMANENT_UPPER, ...FDI_PERMANENT_LOWER.toReversed()].entries()) {
  universalNumbers.set(tooth, String(i + 1));
}
for (const [i, tooth] of [...FDI_PRIMARY_UPPER, ...FDI_PRIMARY_LOWER.toReversed()].entries()) {
  universalNumbers.set(tooth, letter(i));
}

/** What the clinic calls a tooth. Any other text stays as it is. */
export function toothLabel(tooth: string, system: string): string {
  const universal = universalNumbers.get(tooth);
  if (universal === undefined) return tooth;
  if (system === "universal") return universal;
  return system === "palmer" ? palmerLabel(tooth) : tooth;
}

/** The place in the quadrant, and the lines between this quadrant and the others. */
function palmerLabel(tooth: string): string {
  const quadrant = Number(tooth[0]);
  const place = quadrant > 4 ? letter(Number(tooth[1]) - 1) : tooth[1];
  return [`${place}┘`, `└${place}`, `┌${place}`, `${place}┐`][(quadrant - 1) % 4] as string;
}

function teeth(list: string): readonly string[] {
  return list.split(" ");
}

function letter(index: number): string {
  return String.fromCharCode("A".charCodeAt(0) + index);
}

export function dentitionForAge(years: number | null | undefined): Dentition {
  if (typeof years !== "number" || !(years >= 0 && years <= 12)) return "permanent";
  return years < 6 ? "primary" : "mixed";
}

/** The permanent tooth that follows a primary one; null for every other tooth. */
export function permanentCounterpart(tooth: string): string | null {
  return /^[5-8][1-5]/.test(tooth) ? `${Number(tooth[0]) - 4}${tooth[1]}` : null;
}

/** The primary tooth before a permanent one; null for every other tooth, and for molars, which have none. */
export function primaryCounterpart(tooth: string): string | null {
  return /^[1-4][1-5]/.test(tooth) ? `${Number(tooth[0]) + 4}${tooth[1]}` : null;
}

export function conditionNeedsSurfaces(id: string | null): boolean {
  return TOOTH_CONDITIONS.find((row) => row.id === id)?.needsSurfaces ?? false;
}

/** The surfaces among these, each once and in their order. */
export function sortSurfaces(list: readonly unknown[]): ToothSurface[] {
  return TOOTH_SURFACES.map(({ id }) => id).filter((id) => list.includes(id));
}

export function toothConditionLabel(id: string, isAr: boolean): string {
  return labelIn(TOOTH_CONDITIONS, id, isAr) ?? `${COPY[isAr ? "ar" : "en"].unknown}: ${id}`;
}

export function toothProcedureLabel(id: string, isAr: boolean): string {
  return labelIn(TOOTH_PROCEDURE_STATUSES, id, isAr) ?? id;
}

export function toothSurfaceLabel(id: string, isAr: boolean): string {
  return labelIn(TOOTH_SURFACES, id, isAr) ?? id;
}

function labelIn(rows: readonly Named[], id: string, isAr: boolean): string | undefined {
  return rows.find((row) => row.id === id)?.[isAr ? "ar" : "en"];
}
