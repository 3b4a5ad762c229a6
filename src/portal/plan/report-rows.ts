// What a patient reads of a report that the clinic has shared.
import type { SharedReport } from "../../data/records/portal.ts";
import { DEFAULT_CLINIC_TZ } from "../../data/tables/clinic-days.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { formatLabelForContentType } from "../../data/tables/media-formats.ts";
import { formatBytes } from "../../data/tables/sizes.ts";
import { portalLocale } from "../portal-dates.ts";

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

export function reportRow(report: SharedReport, isAr: boolean, zone = DEFAULT_CLINIC_TZ): ReportRow {
  const kind = kindOf(report, isAr);
  const caption = inLanguage(report.caption, report.captionAr, isAr);
  return {
    name: caption || kind,
    details: [kind, formatBytes(report.bytes), dayOf(report.createdAt, isAr, zone)],
    fileName: caption || `${kind}-${report.createdAt.slice(0, 10)}`,
  };
}

function kindOf({ type, contentType }: SharedReport, isAr: boolean): string {
  const words = isAr ? KINDS.ar : KINDS.en;
  if (type === "attachment") return words.diagFile;
  if (type !== "diagnostic") return words.report;
  const format = formatLabelForContentType(contentType);
  return format ? `${words.diagImage} — ${format}` : words.diagImage;
}

/** The clinic's day, wherever the phone is. */
function dayOf(createdAt: string, isAr: boolean, timeZone: string): string {
  const fields = { year: "numeric", month: "short", day: "numeric", timeZone } as const;
  try {
    return new Intl.DateTimeFormat(isAr ? portalLocale(true) : "en", fields).format(new Date(createdAt));
  } catch {
    return createdAt.slice(0, 10);
  }
}
