/*
 * Supplies the Arabic wording for finding, moving, correcting and cancelling a booking. The
 * English object fixes which keys exist: it is imported as a type only, so the import is erased
 * and this module doesn't load the English texts at run time. The values are plain strings, some
 * with a slot in braces such as {n}, {name} or {date}, which has to be filled before the text is
 * shown.
 */
import type { manageBooking as English } from "../en/manage-booking.ts";

/**
 * The annotation makes a missing or misspelled key a compile error here: without `sEditWho`, for
 * example, this object no longer matches the English one. It checks only that each value is a
 * string, so a dropped or translated {n}, {name} or {date} goes unnoticed; keep these slots
 * exactly as in English. Two people have their own text, `sManageGroupTitleDual`, because Arabic
 * uses a dual form where {n} with a plural noun would read wrongly. The limit texts differ in
 * scope: `manageLimit` speaks of any booking this week, `sManageLimitBooking` of this one in the
 * last 7 days, `sEditContactLimit` of corrected details.
 */
export const manageBooking: typeof English = {
  // Finding it
  manageTitle: "إدارة حجزك",
  manageLede: "غيّر موعد زيارتك أو ألغِه.",
  sManageIntro: "أدخل رقم الحجز ورقم الهاتف الذي حجزت به.",
  sManageRefLabel: "رقم الحجز",
  sManageRefPh: "BK-XXXXXX",
  sManageRefHelp: "تجده في التأكيد الذي ظهر لك بعد الحجز.",
  manageUser: "اسم المستخدم",
  manageUserPh: "كما أعطته لك عيادتك",
  managePhone: "رقم الهاتف",
  manageLookup: "ابحث عن حجزي",
  sManageOpen: "افتح حجزي",
  manageChange: "أدخل بيانات أخرى",
  manageLoading: "جارٍ البحث عن حجزك…",
  manageFail: "لم نجد حجزاً بهذه البيانات. تحقّق منها أو اتصل بالعيادة.",
  sManageNotFound: "لم نجد حجزاً بهذا الرقم وهذا الهاتف. تحقّق منهما أو اتصل بالعيادة.",
  sManageLockedWait: "محاولات كثيرة جدًا — حاول بعد {n} دقائق.",
  sManageLockedCall: "لا يمكنك الانتظار؟ اتصل بالعيادة.",

  // The booking
  sManageThisBooking: "إدارة هذا الحجز",
  sManageThisBookingNote: "غيّر الموعد أو ألغِ الحجز أو صحّح بياناتك.",
  sManageNoService: "زيارة",
  managePending: "بانتظار موافقة العيادة",
  manageEditNote: "يمكنك تعديل حجز واحد أسبوعيًا عبر الإنترنت. لأي تغيير إضافي، اتصل بالعيادة.",

  // Another time
  sConfirmChangeTime: "تغيير الموعد",
  sConfirmPickNew: "اختر موعداً آخر",
  sConfirmMoveSave: "حفظ الموعد الجديد",
  sConfirmMoveOk: "تم تغيير موعد زيارتك.",
  sEditNoSlots: "لا توجد أوقات متاحة خلال الأسبوعين القادمين — يُرجى الاتصال بالعيادة.",

  // Name and phone number
  sEditBooking: "تعديل هذا الحجز",
  sManageEdit: "تصحيح الاسم أو الهاتف",
  sManageEditTitle: "تصحيح بياناتك",
  sManageEditIntro: "تتواصل معك العيادة بهذا الاسم والرقم.",
  sManageEditNamePh: "الاسم الكامل",
  sManageEditPhoneLabel: "رقم الهاتف",
  sManageEditPhonePh: "مثال: 07701234567",
  sManageEditSave: "حفظ",
  sManageEditOk: "تم تصحيح بياناتك.",

  // Several people
  sManageGroupTitle: "هذا الحجز لـ {n} أشخاص",
  sManageGroupTitleDual: "هذا الحجز لشخصين",
  sManageGroupNote: "يمكنك تغييره لشخص واحد أو للمجموعة كلها.",
  sScopeQuestion: "لمن هذا التغيير؟",
  sScopePerson: "هذا الشخص فقط",
  sScopeGroup: "المجموعة كلها",
  sScopeMovePersonNote: "ينتقل {name} فقط، ويبقى الآخرون في أوقاتهم الحالية.",
  sScopeMoveGroupNote: "ينتقل الجميع إلى الموعد الجديد، واحداً بعد الآخر.",
  sScopeEditPersonNote: "يُحفظ الاسم لـ {name} فقط.",
  sScopeEditGroupNote: "يُحفظ رقم الهاتف للجميع.",
  sEditWho: "بيانات من تريد تصحيحها؟",

  // What can’t be changed any more
  manageLimit: "عدّلت حجزًا هذا الأسبوع بالفعل — اتصل بالعيادة لأي تغيير إضافي.",
  sManageLimitBooking: "عدّلت هذا الحجز خلال آخر ٧ أيام — اتصل بالعيادة لأي تغيير إضافي.",
  sManageLimitAbuse: "عدد تغييرات الحجوزات كبير هذا الأسبوع — اتصل بالعيادة وسيجرون التغيير نيابةً عنك.",
  sEditOnceWeek: "يمكن إجراء تعديل واحد خلال نفس الأسبوع.",
  sEditRefusedWeek: "لقد عدّلت هذا الحجز بالفعل هذا الأسبوع — يُرجى الاتصال بالعيادة لأي تغيير إضافي.",
  sEditContactLimit: "لقد صحّحت بيانات هذا الحجز هذا الأسبوع — اتصل بالعيادة لأي تغيير إضافي.",
  sLimitUntil: "يمكنك إجراء تعديل آخر ابتداءً من {date}.",
};
