// The texts that offer alerts: in the one-time prompt and in the settings card, to the staff and to patients.
import type { Surface } from "../boot/language.ts";

/**
 * Taking the keys from `STAFF_EN` makes that table the master list: a key added there stops
 * `STAFF_AR` from compiling until it is translated. The two portal tables start from a spread of
 * the staff's, so they compile without the new key and show the staff's wording for it.
 */
export type PushPromptStrings = Record<keyof typeof STAFF_EN, string>;

/** The texts that a page gives to `PushNotificationsCard`. */
export type PushCardStrings = {
  title: string;
  /**
   * This key, like `enableBtn`, `disableBtn`, `enabledTag` and `unsupportedHint`, has no
   * counterpart in `PushPromptStrings`, so a table from `pushPromptCopy` doesn't fill the card
   * alone; the page has to add these.
   */
  hint: string;
  /** In place of `hint` while push is on. */
  hintOn?: string;
  enableBtn: string;
  disableBtn: string;
  enabledTag: string;
  deniedHint: string;
  unsupportedHint: string;
  errorHint: string;
  /**
   * Optional here, while `PushPromptStrings` requires the same key, so code that reads it from a
   * card's texts must cope with `undefined`.
   */
  recheckBtn?: string;
  iosInstallHint?: string;
};

/**
 * Besides being the staff's English table, this is the base of `PORTAL_EN`. A text that sends the
 * reader to the app's Settings needs its own version there, because patients have the Alerts tab
 * instead; `laterHint` and `deniedLine` are such cases. `deniedHint` means the browser's settings,
 * so both sides can share it.
 */
const STAFF_EN = {
  title: "Clinic notifications",
  body: "New bookings, arrivals and messages reach this device, even while the app is closed.",
  allowBtn: "Turn on",
  notNowBtn: "Not now",
  laterHint: "Asked once. You can change this any time from Settings.",
  confirmedTitle: "Turned on ✓",
  confirmedBody: "New bookings, arrivals and messages will reach this device.",
  doneBtn: "OK",
  dismissedAck: "Okay — you can turn them on from Settings whenever you like.",
  deniedLine:
    "Your browser refused permission, so nothing was turned on. Allow notifications for this site in the browser, then turn them on from Settings.",
  refusedLine:
    "Not turned on — this device could not be registered with the notification service. Nothing changed; try again later from Settings.",
  errorLine:
    "Not turned on — this device could not be saved. Nothing changed; try again later from Settings.",
  deniedHint: "Notifications are blocked — check your browser’s site settings.",
  recheckBtn: "Check again",
  errorHint: "Couldn’t turn this on — try again.",
  iosInstallHint:
    "Notifications need this app on your Home Screen first. In Safari: tap Share, then “Add to Home Screen” — then turn notifications on from here.",
};

/**
 * `refusedLine` and `errorLine` must stay distinct in translation too: the first says that the
 * notification service didn't register the device, the second that the device could not be saved.
 */
const STAFF_AR: PushPromptStrings = {
  title: "إشعارات العيادة",
  body: "تصلك على هذا الجهاز إشعارات الحجوزات الجديدة ووصول المرضى والرسائل، حتى والتطبيق مغلق.",
  allowBtn: "تفعيل",
  notNowBtn: "ليس الآن",
  laterHint: "يُسأل مرة واحدة فقط. يمكنك تغيير ذلك في أي وقت من الإعدادات.",
  confirmedTitle: "تم التفعيل ✓",
  confirmedBody: "ستصلك على هذا الجهاز إشعارات الحجوزات الجديدة ووصول المرضى والرسائل.",
  doneBtn: "حسنًا",
  dismissedAck: "حسنًا — يمكنك تفعيلها من الإعدادات متى شئت.",
  deniedLine:
    "رفض المتصفح الإذن، فلم يتم تفعيل شيء. اسمح بالإشعارات لهذا الموقع من المتصفح، ثم فعّلها من الإعدادات.",
  refusedLine:
    "لم يكتمل التفعيل — تعذّر تسجيل هذا الجهاز لدى خدمة الإشعارات. لم يتغيّر شيء؛ حاول لاحقًا من الإعدادات.",
  errorLine: "لم يكتمل التفعيل — تعذّر حفظ هذا الجهاز. لم يتغيّر شيء؛ حاول لاحقًا من الإعدادات.",
  deniedHint: "الإشعارات محظورة — راجع إعدادات الموقع في متصفحك.",
  recheckBtn: "تحقّق مرة أخرى",
  errorHint: "تعذّر التفعيل — حاول مرة أخرى.",
  iosInstallHint:
    "الإشعارات تحتاج أولًا إضافة التطبيق إلى الشاشة الرئيسية. في سفاري: اضغط زر المشاركة، ثم «إضافة إلى الشاشة الرئيسية» — ثم فعّل الإشعارات من هنا.",
};

/** Patients find the card in their Alerts tab. */
const PORTAL_EN: PushPromptStrings = {
  ...STAFF_EN,
  title: "Notifications from this clinic",
  body: "Only when you have a booking or a message here — a reminder or a reply reaches this device. Nothing else, ever.",
  laterHint: "Asked once. You can change this any time from the Alerts tab.",
  confirmedBody:
    "Reminders and messages from this clinic will reach this device whenever you have a booking or a message here.",
  dismissedAck: "Okay — you can turn them on from the Alerts tab whenever you like.",
  deniedLine:
    "Your browser refused permission, so nothing was turned on. Allow notifications for this site in the browser, then turn them on from the Alerts tab.",
  refusedLine:
    "Not turned on — this device could not be registered with the notification service. Nothing changed; try again later from the Alerts tab.",
  errorLine:
    "Not turned on — the clinic could not save this device. Nothing changed; try again later from the Alerts tab.",
};

/**
 * The spread has to come first, because later keys win; placed last, it would put the staff's
 * texts back over the patients'. Keys not repeated here, such as `allowBtn`, `doneBtn` and
 * `iosInstallHint`, keep the staff's wording.
 */
const PORTAL_AR: PushPromptStrings = {
  ...STAFF_AR,
  title: "إشعارات من هذه العيادة",
  body: "فقط عندما يكون لديك حجز أو رسالة هنا — يصلك التذكير أو الرد على هذا الجهاز. لا شيء غير ذلك.",
  laterHint: "يُسأل مرة واحدة فقط. يمكنك تغيير ذلك في أي وقت من صفحة «التنبيهات».",
  confirmedBody: "ستصلك تذكيرات هذه العيادة ورسائلها على هذا الجهاز عندما يكون لديك حجز أو رسالة هنا.",
  dismissedAck: "حسنًا — يمكنك تفعيلها من صفحة «التنبيهات» متى شئت.",
  deniedLine:
    "رفض المتصفح الإذن، فلم يتم تفعيل شيء. اسمح بالإشعارات لهذا الموقع من المتصفح، ثم فعّلها من صفحة «التنبيهات».",
  refusedLine:
    "لم يكتمل التفعيل — تعذّر تسجيل هذا الجهاز لدى خدمة الإشعارات. لم يتغيّر شيء؛ حاول لاحقًا من صفحة «التنبيهات».",
  errorLine:
    "لم يكتمل التفعيل — تعذّر حفظ هذا الجهاز لدى العيادة. لم يتغيّر شيء؛ حاول لاحقًا من صفحة «التنبيهات».",
};

/**
 * A page for patients must pass "portal", since leaving the surface out gives the staff's texts.
 * So `pushPromptCopy(true, "portal")` gives `PORTAL_AR`, and `pushPromptCopy(false)` gives
 * `STAFF_EN`. The result is the shared table itself, not a copy, so callers must not change it.
 */
export function pushPromptCopy(isArabic: boolean, surface: Surface = "staff"): PushPromptStrings {
  if (surface === "portal") return isArabic ? PORTAL_AR : PORTAL_EN;
  return isArabic ? STAFF_AR : STAFF_EN;
}
