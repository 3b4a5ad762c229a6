/*
 * Supplies the Arabic wording for passwords, immediate account deletion and a few labels around
 * visits, notifications and medicines. Its keys come from the English object through a type-only
 * import, which leaves nothing to load at run time. The texts are fixed strings without slots to
 * fill, so each can be shown as it stands.
 */
import type { patientApp as English } from "../en/patient-app.ts";

/**
 * A key added to or removed from the English object must change here too, or this object stops
 * compiling. Meaning isn't checked: the 8 characters in `pwShort` and the 30 days in
 * `deleteAccountPoint2` are written into both languages, here in Arabic digits, and have to be
 * changed together. The `deleteAccount…` texts promise an immediate sign-out, unlike the
 * `ppDeleteAccount…` ones in the portal's main dictionary, which describe a request to the clinic.
 */
export const patientApp: typeof English = {
  // Passwords
  password: "كلمة المرور",
  forgot: "نسيت كلمة المرور؟",
  forgotNote: "لا توجد إعادة تعيين عبر الإنترنت — اتصل بالعيادة وسيصدرونها من جديد بعد التحقق منك.",
  firstLogin: "أول دخول لك — اختر كلمة مرور",
  resetTitle: "اختر كلمة مرور خاصة بك",
  resetLede: "كلمة المرور الأولى تعرفها عيادتك. اختر كلمة لا يعرفها غيرك.",
  newPw: "كلمة المرور الجديدة",
  confirmPw: "كرّر كلمة المرور الجديدة",
  pwShort: "٨ أحرف على الأقل، مع حرف ورقم.",
  pwMismatch: "كلمتا المرور غير متطابقتين.",
  pwOk: "كلمتا المرور متطابقتان.",
  savePw: "حفظ كلمة المرور",
  pwSaved: "تم حفظ كلمة المرور الجديدة.",

  // Asking the clinic for a new password
  pwReqTitle: "تغيير كلمة المرور",
  pwReqLede: "اختر كلمة مرور جديدة. تعمل بعد أن توافق عليها عيادتك.",
  pwReqSubmit: "أرسل إلى العيادة",
  pwReqPending: "كلمة المرور الجديدة بانتظار موافقة العيادة.",
  pwReqApproved: "وافقت العيادة على كلمة المرور الجديدة.",
  pwReqRejected: "لم توافق العيادة على التغيير — كلمة مرورك القديمة ما زالت تعمل.",
  pwReqDup: "أرسلت طلباً من قبل — ستردّ عليه العيادة أولاً.",

  // Deleting an account at once
  deleteAccountTitle: "حذف حسابك",
  deleteAccountLede: "يمكنك حذف حسابك في التطبيق بنفسك. يبقى سجلّك السريري لدى العيادة.",
  deleteAccountCta: "احذف حسابي",
  deleteAccountConfirmTitle: "حذف حسابك؟",
  deleteAccountConfirmBody: "لا يمكن التراجع عن ذلك. إليك ما يحدث:",
  deleteAccountPoint1: "فوراً: يُسجَّل خروجك ولا يمكنك الدخول مجدداً.",
  deleteAccountPoint2: "خلال ٣٠ يومًا: تُزال هوية الدخول الخاصة بك وأي رموز إشعارات على أجهزتك.",
  deleteAccountPoint3: "يبقى سجلّك السريري (الزيارات، الصور، الوصفات) لدى العيادة.",
  deleteAccountConfirmYes: "نعم، احذف حسابي",
  deleteAccountBusy: "جارٍ الحذف…",
  deleteAccountFail: "تعذّر حذف الحساب — حاول مرة أخرى أو تواصل مع عيادتك.",

  // Visits, notifications, advice and medicines
  upcomingNote: "المواعيد بتوقيت العيادة المحلي.",
  chipRequested: "بانتظار التأكيد",
  pushDeniedHint: "الإشعارات محظورة — اسمح بها لهذا الموقع من إعدادات المتصفح.",
  pushRecheckBtn: "أعد التحقق",
  adviceGroupTitle: "الإرشادات",
  medDoseLabel: "الجرعة",
  medHowLabel: "طريقة الاستخدام",
  medDurationLabel: "المدة",
};
