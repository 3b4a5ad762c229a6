// What kind of file it is, in words, for a picked file as for a stored one.
import type { MediaKind } from "../../../../data/tables/media-formats.ts";
import type { Lang } from "../../../../shell/boot/language.ts";

const COPY: Record<Lang, Record<MediaKind, string>> = {
  en: {
    image: "Image",
    video: "Video",
    pdf: "Report",
    diagnostic: "Diagnostic image",
    attachment: "Diagnostic file",
  },
  ar: {
    image: "صورة",
    video: "فيديو",
    pdf: "تقرير",
    diagnostic: "صورة تشخيصية",
    attachment: "ملف تشخيصي",
  },
};

/** `format` is the label of the file's format. A scan's is added, as in "Diagnostic image — DICOM". */
export function mediaLabel(kind: MediaKind, format: string | null, lang: Lang): string {
  const words = COPY[lang][kind];
  const scanFormat = scanFormatOf(kind, format, lang);
  return scanFormat ? `${words} — ${scanFormat}` : words;
}

/** The format where its name tells people something, which only a scan's does; else null. */
export function scanFormatOf(kind: MediaKind, format: string | null, lang: Lang): string | null {
  // "Raw image data", the only format of attachments, has an English name alone.
  const isTelling = kind === "diagnostic" || (kind === "attachment" && lang === "en");
  return isTelling ? format : null;
}
