// What the gallery tells about a stored file, worked out from its record.
import type { MediaItem } from "../../../../../data/records/media.ts";
import { inLanguage } from "../../../../../data/tables/in-language.ts";
import { formatLabelForContentType } from "../../../../../data/tables/media-formats.ts";
import type { Lang } from "../../../../../shell/boot/language.ts";
import { mediaLabel, scanFormatOf } from "../media-label.ts";

const LANES = {
  en: { general: "General", diagnostic: "Diagnostic" },
  ar: { general: "عام", diagnostic: "تشخيصي" },
};

export const FILTERS = ["all", "image", "video", "pdf", "diagnostic"] as const;
export type Filter = (typeof FILTERS)[number];

/** Scans stand together, whatever program they are opened with. */
export const passes = ({ type }: MediaItem, filter: Filter): boolean =>
  filter === "all" || filter === (type === "attachment" ? "diagnostic" : type);

/** Stored as it came, and opened as a file. */
export const isDocument = ({ type }: MediaItem): boolean => type !== "image" && type !== "video";

/** Files elsewhere, such as those of an earlier system, can't be shown to patients. */
export const isShareable = (item: MediaItem): boolean =>
  item.type !== "video" && item.status === "ready" && item.key.startsWith("clinic/");

export type Captions = Pick<MediaItem, "caption" | "captionAr">;

/** In the reader's language if there is one, else in the other. */
export const captionOf = ({ caption, captionAr }: Captions, lang: Lang): string =>
  inLanguage(caption, captionAr, lang === "ar");

export const labelOf = ({ type, contentType }: MediaItem, lang: Lang): string =>
  mediaLabel(type, formatLabelForContentType(contentType), lang);

/** The shortest words for what it is: a document's format, an image's lane. */
export function kindOf(item: MediaItem, lang: Lang): string {
  const { type, lane, contentType } = item;
  if (type === "image" && lane) return LANES[lang][lane];
  return scanFormatOf(type, formatLabelForContentType(contentType), lang) ?? mediaLabel(type, null, lang);
}

/** The name under which a document is saved. Its ending comes with the file. `day`: when it was added. */
export const fileNameOf = (item: MediaItem, day: string, lang: Lang): string =>
  captionOf(item, lang) || `${kindOf(item, lang)}-${day}`;
