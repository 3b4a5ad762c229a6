// What the portal says before it has the texts of its screens, or instead of them.
import type { Lang } from "../../shell/boot/language.ts";

/**
 * These words are part of the code and need no loading, so a notice can show even when loadTexts
 * has failed. This object also sets the shape for the other language. Its values are typed as
 * plain strings, which is what lets a translation fit the same type.
 */
const en = {
  platformTitle: "Patient app",
  platformNote: "Loading… if you are a clinic’s patient, open your clinic’s own website to sign in.",
  portal: "Patient portal",
  loading: "Loading the patient portal…",
  unavailable: "The patient app is not available at this address",
  unavailableBody:
    "The clinic for this address could not be loaded. If you are a patient of another clinic, open your clinic’s own website.",
  offline: "You are offline",
  offlineBody:
    "The patient app needs a connection to show your appointments and messages from the clinic. Check your connection, then try again.",
  trouble: "The patient app can’t be opened right now",
  troubleBody: "The clinic’s system didn’t answer. Try again in a moment, or call the clinic.",
  retry: "Try again",
  stillIn:
    "You are still signed in on this device, because the clinic couldn’t be reached. Try to sign out again.",
};

/**
 * Typed after the English object, so a key that is missing or misspelt here fails the type check
 * instead of leaving a gap on a notice.
 */
const ar: typeof en = {
  platformTitle: "تطبيق المريض",
  platformNote: "جارٍ التحميل… إن كنت مريضاً في عيادة، افتح موقع عيادتك لتسجيل الدخول.",
  portal: "بوابة المرضى",
  loading: "جارٍ تحميل بوابة المرضى…",
  unavailable: "تطبيق المريض غير متاح على هذا العنوان",
  unavailableBody: "تعذّر تحميل بيانات العيادة لهذا العنوان. إن كنت مريضًا لدى عيادة أخرى فافتح موقع عيادتك.",
  offline: "لا يوجد اتصال بالإنترنت",
  offlineBody: "تطبيق المريض يحتاج اتصالًا لعرض مواعيدك ورسائل العيادة. تحقّق من الاتصال ثم أعد المحاولة.",
  trouble: "تعذّر فتح تطبيق المريض الآن",
  troubleBody: "لم يصل رد من نظام العيادة. حاول بعد قليل أو اتصل بالعيادة.",
  retry: "إعادة المحاولة",
  stillIn: "ما زلت مسجّل الدخول على هذا الجهاز، لأن الاتصال بالعيادة انقطع. حاول الخروج مرة أخرى.",
};

/**
 * The Record asks for an entry for each Lang, so a lookup by language needs no fallback, and a
 * language added to that type must get its notices here.
 */
export const NOTICE_COPY: Record<Lang, typeof en> = { en, ar };
export type NoticeCopy = typeof en;
