// What a patient reads of a report that the clinic has shared.
import type { SharedReport } from "../../data/records/portal.ts";
import type { Iso } from "../../data/records/session.ts";
import { DEFAULT_CLINIC_TZ, dayKeyInTz } from "../../data/tables/clinic-days.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { formatLabelForContentType } from "../../data/tables/media-formats.ts";
import { fmtQty } from "../../data/tables/money.ts";
import { formatBytes } from "../../data/tables/sizes.ts";
import { formatDayFull } from "../portal-dates.ts";

const KINDS = {
  en: { report: "Report", diagImage: "Diagnostic image", diagFile: "Diagnostic file" },
  ar: { report: "تقرير", diagImage: "صورة تشخيصية", diagFile: "ملف تشخيصي" },
};

export type ReportRow = {
  name: string;
  details: string[];
  /** For the saved file, without an ending. */
  fileName: string;
};

/**
 * A caption takes the place of the kind in both the name and the file name. Without one the file
 * name ends in the first ten characters of `createdAt`, whatever the zone: 22:30 UTC on 1 May
 * gives "-2025-05-01", while the details say 2 May in Baghdad.
 */
export function reportRow(report: SharedReport, isAr: boolean, zone = DEFAULT_CLINIC_TZ): ReportRow {
  const kind = kindOf(report, isAr);
  const caption = inLanguage(report.caption, report.captionAr, isAr);
  return {
    name: caption || kind,
    details: [kind, sizeOf(report.bytes, isAr), dayOf(report.createdAt, isAr, zone)],
    fileName: caption || `${kind}-${report.createdAt.slice(0, 10)}`,
  };
}

/**
 * An attachment is called a file whatever its content type, and a type that is neither this nor
 * "diagnostic" counts as a report. A format without a label leaves the bare words.
 */
function kindOf({ type, contentType }: SharedReport, isAr: boolean): string {
  const words = isAr ? KINDS.ar : KINDS.en;
  if (type === "attachment") return words.diagFile;
  if (type !== "diagnostic") return words.report;
  const format = formatLabelForContentType(contentType);
  return format ? `${words.diagImage} — ${format}` : words.diagImage;
}

const ARABIC_UNITS: Record<string, string> = {
  B: "بايت",
  KB: "كيلوبايت",
  MB: "ميغابايت",
  GB: "غيغابايت",
  TB: "تيرابايت",
};

/** With the same digits as the day that stands beside it. */
function sizeOf(bytes: number, isAr: boolean): string {
  // "2 KB" is split at the space into "2" and "KB", and in Arabic both halves are written anew.
  const size = formatBytes(bytes);
  const [number, unit = ""] = size.split(" ");
  return isAr ? `${fmtQty(Number(number), true)} ${ARABIC_UNITS[unit]}` : size;
}

/** The clinic's day, wherever the phone is. */
function dayOf(createdAt: Iso, isAr: boolean, zone: string): string {
  try {
    // A throw in here costs the row its clinic day, not the whole row.
    return formatDayFull(dayKeyInTz(createdAt, zone), isAr);
  } catch {
    return createdAt.slice(0, 10);
  }
}
