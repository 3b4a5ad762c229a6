// Tells why a file was refused when it was picked, or why its upload stopped.
import type { Lang } from "../../../../../shell/boot/language.ts";
import { whyNotSaved } from "../../../../workspace/form-reference.ts";
import { wordsOfRefusal } from "../../../../workspace/words-of-refusal.ts";
import { latin } from "./latin.ts";
import { NeverArrives } from "./store-file.ts";
import { isCutOff, type Upload } from "./uploads.ts";

/**
 * Both languages carry the same keys, so COPY[lang] needs no fallback. A new sentence has to be
 * added to both. The Arabic sentences pass inserted names through latin, the English ones insert
 * them unchanged.
 */
const COPY = {
  en: {
    file: "File",
    notFormat: (label: string) => `${label} isn’t a format this album accepts.`,
    // With named "PNG" and actual "JPEG" it reads "named PNG but its contents are JPEG". Without
    // actual it can only say that the contents are not PNG.
    notReally: (named: string, actual?: string) =>
      actual
        ? `This file is named ${named} but its contents are ${actual} — refused.`
        : `This file is named ${named} but its contents are not ${named} — refused.`,
    tooBigFor: (label: string, megabytes: number) =>
      `This ${label} is over the ${megabytes} MB limit for its kind.`,
    pdfTooBig: "Report over 10 MB — reports are capped at 10 MB each.",
    uploadFailed: "Upload failed — retry.",
    cutOff: "The file hasn’t arrived yet. The upload goes on by itself. Keep the app open.",
    neverArrives:
      "The clinic can be reached, but this file doesn’t get through. It may be too large for the clinic’s server, or the connection too weak.",
    unreadable: "This file can’t be read. Pick it again.",
  },
  ar: {
    file: "هذا الملف",
    notFormat: (label: string) => `صيغة ${latin(label)} غير مقبولة في هذا الألبوم.`,
    notReally: (named: string, actual?: string) =>
      actual
        ? `اسم الملف ${latin(named)} لكن محتواه ${latin(actual)} — مرفوض.`
        : `اسم الملف ${latin(named)} لكن محتواه ليس ${latin(named)} — مرفوض.`,
    tooBigFor: (label: string, megabytes: number) =>
      `ملف ${latin(label)} يتجاوز الحد المسموح ${megabytes} ميغابايت لهذا النوع.`,
    pdfTooBig: "التقرير أكبر من 10 ميغابايت — الحد الأقصى 10 ميغابايت لكل تقرير.",
    uploadFailed: "فشل الرفع — أعد المحاولة.",
    cutOff: "لم يصل الملف إلى العيادة بعد. سيُستكمل الرفع تلقائياً، فأبقِ التطبيق مفتوحاً.",
    neverArrives:
      "لا يصل هذا الملف إلى العيادة مع أن الاتصال بها موجود. ربما حجمه أكبر مما يقبله خادم العيادة، أو أن الاتصال ضعيف.",
    unreadable: "تعذّرت قراءة هذا الملف. اختره من جديد.",
  },
};

/**
 * A refusal from the picking is told before anything about the upload, so failure is looked at
 * only when none of the four refusals below applies.
 */
export function whyStopped(upload: Upload, lang: Lang): string {
  const t = COPY[lang];
  const { classified, failure } = upload;
  const { refusal, kind, label, format, claimed, ext, maxBytes } = classified;
  // An empty label would leave a gap at the start of the sentence, so the general word for a file
  // stands in.
  if (refusal === "unknown-format") return t.notFormat(label || t.file);
  // With no claimed format the extension is shown instead, "jpg" as "JPG".
  if (refusal === "bytes-mismatch") return t.notReally(claimed?.label ?? ext.toUpperCase(), format?.label);
  if (refusal === "unreadable") return t.unreadable;
  if (refusal === "too-large") {
    // A maxBytes of 26214400 is told as 25 MB. The PDF sentence has its 10 MB written out and
    // ignores maxBytes, so a changed limit must be changed there too.
    return kind === "pdf" ? t.pdfTooBig : t.tooBigFor(label, Math.round(maxBytes / 1024 ** 2));
  }
  // Asked before the failure itself, because this upload goes on by itself and must not be told as
  // failed.
  if (isCutOff(upload)) return t.cutOff;
  if (failure instanceof DOMException) return t.unreadable;
  if (failure instanceof NeverArrives) return t.neverArrives;
  // A full storage is told as a 507, which otherwise counts as no clear answer.
  return wordsOfRefusal(failure, lang) ?? whyNotSaved(failure, lang, t.uploadFailed);
}
