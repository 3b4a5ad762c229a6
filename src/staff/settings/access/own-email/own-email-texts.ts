/*
 * Holds the wording of the e-mail editor in English and Arabic, picked by language from one table.
 * Sentences with a date or an address are functions, and refusals are looked up by the code that
 * the server sends.
 */
import type { Lang } from "../../../../shell/boot/language.ts";

/**
 * The English texts are also the type of the Arabic ones. The table refused is widened to any
 * string key, so the compiler does not notice a code that is missing in one language, and a lookup
 * may find nothing. The editor then falls back to the general sentence.
 */
const en = {
  title: "Your sign-in email",
  change: "Change",
  // Expects the date already formatted.
  locked: (date: string) => `Limit reached for this month — you can try again ${date}`,
  newEmail: "New email",
  warning:
    "Signing in with your current address stops working immediately — double-check the new one. Enter your current password to confirm.",
  password: "Current password",
  save: "Save",
  saving: "Saving…",
  cancel: "Cancel",
  // Without a former address, whether null, missing or empty, the short sentence is used.
  saved: (previous?: string | null) =>
    previous ? `Email updated — you can no longer sign in with ${previous}` : "Your email was updated",
  unavailable: "Could not verify right now — try again",
  limit: "Limit reached — once per rolling month",
  failed: "Could not save the email",
  /** By the server's code. */
  refused: {
    email_in_use: "Email already in use",
    "invalid email": "Invalid email",
    password_incorrect: "That password is not correct",
    password_required: "Enter your current password to confirm",
  } as Record<string, string>,
};

const ar: typeof en = {
  title: "بريدك الإلكتروني لتسجيل الدخول",
  change: "تغيير",
  locked: (date) => `بلغت الحد الأقصى لهذا الشهر — يمكنك المحاولة مجدداً في ${date}`,
  newEmail: "البريد الإلكتروني الجديد",
  warning:
    "سيتوقف الدخول بالبريد الحالي فور الحفظ — تأكّد من صحة العنوان الجديد. أدخل كلمة مرورك الحالية للتأكيد.",
  password: "كلمة المرور الحالية",
  save: "حفظ",
  saving: "جارٍ الحفظ…",
  cancel: "إلغاء",
  saved: (previous) =>
    previous ? `تم تحديث بريدك — لم يعد بإمكانك الدخول بـ ${previous}` : "تم تحديث بريدك الإلكتروني",
  unavailable: "تعذّر التحقق الآن — حاول مرة أخرى",
  limit: "تم بلوغ الحد الأقصى — مرة واحدة كل شهر",
  failed: "تعذّر حفظ البريد الإلكتروني",
  refused: {
    email_in_use: "البريد الإلكتروني مستخدم بالفعل",
    "invalid email": "بريد إلكتروني غير صالح",
    password_incorrect: "كلمة المرور غير صحيحة",
    password_required: "أدخل كلمة مرورك الحالية للتأكيد",
  },
};

export const OWN_EMAIL_TEXTS: Record<Lang, typeof en> = { en, ar };
