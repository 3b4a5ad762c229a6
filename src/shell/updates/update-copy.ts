// The texts about updates of the app: in the banner, the card and the row.
import type { Shell } from "../bridges/detect-shell.ts";
import type { UpdateInstallOutcome } from "./install-android-update.ts";

/**
 * The English texts set the keys for both languages. A key added here has to be added to the
 * Arabic object too, or that one no longer type-checks.
 */
const en = {
  title: "App version",
  check: "Check for updates",
  checking: "Checking…",
  upToDate: "You’re on the latest version.",
  upToDateWeb: "You’re on the latest version — the browser always loads the newest build.",
  available: "An update is available",
  failed: "Couldn’t check for updates right now.",
  unstamped: "This desktop build doesn’t report its version. Open the download page to get the latest.",
  installed: "Installed",
  latest: "Latest",
  update: "Update",
  downloading: "Downloading…",
  opening: "Opening the installer…",
  confirmHint: "Android will ask you to confirm the install. Your data and your session stay as they are.",
  needsPermission:
    "Allow Tavrin to install apps in the settings screen that just opened, then tap Update again.",
  hashMismatch:
    "The downloaded file didn’t match the published checksum, so it was discarded. Try again later.",
  downloadFailed: "The download didn’t finish. Check your connection and try again.",
  mismatchFallback:
    "This update couldn’t be installed over the current app. Uninstall Tavrin manually, then install the new version from the download page.",
  openDownload: "Open the download page",
  later: "Later",
  dismiss: "Dismiss",
};

/**
 * Without `as const` every value has the type string, so a translation may hold other words but
 * can't lack a key or add one.
 */
export type UpdateCopy = typeof en;

/**
 * The annotation is what makes the compiler compare these keys with the English ones.
 */
const ar: UpdateCopy = {
  title: "إصدار التطبيق",
  check: "التحقق من التحديثات",
  checking: "جارٍ التحقق…",
  upToDate: "أنت على أحدث إصدار.",
  upToDateWeb: "أنت على أحدث إصدار — المتصفح يحمّل دائمًا أحدث نسخة.",
  available: "يتوفر تحديث",
  failed: "تعذّر التحقق من التحديثات الآن.",
  unstamped: "هذه النسخة من تطبيق سطح المكتب لا تُعلن إصدارها. افتح صفحة التنزيل للحصول على الأحدث.",
  installed: "المثبَّت",
  latest: "الأحدث",
  update: "تحديث",
  downloading: "جارٍ التنزيل…",
  opening: "جارٍ فتح المُثبِّت…",
  confirmHint: "سيطلب منك أندرويد تأكيد التثبيت. بياناتك وجلستك تبقى كما هي.",
  needsPermission: "اسمح لتافرين بتثبيت التطبيقات من شاشة الإعدادات التي فُتحت للتو، ثم اضغط «تحديث» مجددًا.",
  hashMismatch: "الملف الذي جرى تنزيله لا يطابق البصمة المنشورة، لذلك تم حذفه. حاول لاحقًا.",
  downloadFailed: "لم يكتمل التنزيل. تحقّق من الاتصال وحاول مرة أخرى.",
  mismatchFallback:
    "تعذّر تثبيت هذا التحديث فوق التطبيق الحالي. أزل تطبيق تافرين يدويًا ثم ثبّت النسخة الجديدة من صفحة التنزيل.",
  openDownload: "افتح صفحة التنزيل",
  later: "لاحقًا",
  dismiss: "إخفاء",
};

/**
 * Anyone who doesn't read Arabic gets English. Both objects are shared by all callers, so nobody
 * may change one.
 */
export const updateCopy = (isArabic: boolean): UpdateCopy => (isArabic ? ar : en);

/** What the button says that gets the update. */
export const updateActionText = (shell: Shell, copy: UpdateCopy): string =>
  shell === "desktop" ? copy.openDownload : copy.update;

/**
 * Partial, because "unsupported" and "error" have no text of their own. The type still rejects a
 * state or a text key that doesn't exist.
 */
const OUTCOMES: Partial<Record<UpdateInstallOutcome["state"], keyof UpdateCopy>> = {
  "installer-opened": "opening",
  "needs-permission": "needsPermission",
  "hash-mismatch": "hashMismatch",
  "download-failed": "downloadFailed",
};

/** Says how the last attempt to install ended. */
export function updateOutcomeText(outcome: UpdateInstallOutcome | null, copy: UpdateCopy): string | null {
  // No attempt gives null, so there is nothing to show. A state without an entry falls back to the
  // advice to install by hand: { state: "error", message: "signature" } finds no key and gives
  // `mismatchFallback`. The outcome's own message isn't used here.
  return outcome && copy[OUTCOMES[outcome.state] ?? "mismatchFallback"];
}
