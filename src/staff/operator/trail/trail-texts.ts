// What the console says about each thing that the operator did.
import type { ClinicSummary, OperatorAuditEntry } from "../../../data/records/operator.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { timeAgo } from "../../../data/tables/time-ago.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import type { operatorConsole } from "../../workspace/dictionary/en/operator-console.ts";
import type { StaffTexts } from "../../workspace/dictionary/en.ts";
import { roleLabel } from "../../workspace/operator-session/role-label.ts";
import { paletteName } from "../site-theme/palettes.ts";

/** How old the entry was when the trail was read. */
export const relativeAuditTime = ({ at }: OperatorAuditEntry, readAt: number, lang: Lang): string =>
  timeAgo(at, readAt, lang);

/** An action that this version doesn't know shows its own name. */
export function tagOf(action: string, t: typeof operatorConsole): string {
  if (action === "switch") return t.saActSwitch;
  if (action === "exit") return t.saActExit;
  return action === "brand_grade" ? t.saActTheme : action;
}

type Reader = { t: typeof operatorConsole; shared: StaffTexts; isAr: boolean };

/** Who or what it was about, and the clinic. What isn't known is empty. */
export function summaryOf(
  { action, role, detail, clinicId }: OperatorAuditEntry,
  clinics: ClinicSummary[],
  { t, shared, isAr }: Reader,
): { about: string[]; clinic: string } {
  const found = clinics.find(({ id }) => id === clinicId);
  const clinic = inLanguage(found?.name, found?.nameAr, isAr);
  const person = inLanguage(detail?.seatName, detail?.seatNameAr, isAr);
  if (action === "switch" && person) return { about: [person, roleLabel(role ?? "", shared)], clinic };
  if (action !== "brand_grade") return { about: [], clinic: "" };
  const { brandGrade, palette } = detail?.after ?? {};
  return { about: [brandGrade?.seed || paletteName(palette, t)], clinic };
}
