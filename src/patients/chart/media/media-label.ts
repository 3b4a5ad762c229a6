// What kind of file it is, in words, for a picked file as for a stored one.
import type { MediaKind } from "../../../data/tables/media-formats.ts";
import type { Lang } from "../../../shell/boot/language.ts";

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

/** `format` is the label of the file's format. Only a scan's tells people something, such as "Diagnostic image — DICOM". */
export function mediaLabel(kind: MediaKind, format: string | null | undefined, lang: Lang): string {
  const words = COPY[lang][kind];
  // "Raw image data", the only format of attachments, has an English name alone.
  const isScan = kind === "diagnostic" || (kind === "attachment" && lang === "en");
  return isScan && format ? `${words} — ${format}` : words;
}
