// The words for what the platform writes into the activity log. Its type check fails for an action or a field that has none.

export type Words = Record<string, { en: string; ar: string }>;

/**
 * `satisfies` checks that each entry has both languages and still keeps the exact keys, which
 * `ActivityAction` is made from; with the annotation `: Words` the keys would widen to plain
 * strings and that type would accept anything. The two languages have different grammar here: the
 * English words begin with a verb in the past tense and can follow a person's name, as in
 * "confirmed a booking", while the Arabic ones are noun phrases, such as "تأكيد موعد", the
 * confirming of a booking. A new entry has to keep both forms, or it will not fit where the others
 * do.
 */
export const ACTION_WORDS = {
  "booking.request": { en: "requested a booking", ar: "حجز موعد" },
  "booking.reschedule": { en: "rescheduled a booking", ar: "تغيير موعد" },
  "booking.edit_contact": { en: "updated booking contact details", ar: "تحديث بيانات التواصل لحجز" },
  "reservation.no_show": { en: "marked a booking as a no-show", ar: "تسجيل عدم حضور" },
  "reservation.confirm": { en: "confirmed a booking", ar: "تأكيد موعد" },
  "reservation.cancel": { en: "cancelled a booking", ar: "إلغاء موعد" },
  "patient.create": { en: "created a patient record", ar: "إنشاء سجل مريض" },
  "patient.history_change": { en: "changed a patient's history", ar: "تعديل التاريخ المرضي" },
  "patient.archive": { en: "archived a patient record", ar: "أرشفة سجل مريض" },
  "visit.archive": { en: "archived a visit", ar: "أرشفة زيارة" },
  "site.brand_publish": { en: "published website changes", ar: "نشر تعديلات الموقع" },
  "site.brand_revert": { en: "reverted website changes", ar: "التراجع عن تعديلات الموقع" },
  "staff.content_admin_set": { en: "granted content-admin access", ar: "منح صلاحية إدارة المحتوى" },
  "staff.content_admin_unset": { en: "removed content-admin access", ar: "سحب صلاحية إدارة المحتوى" },
  "billing.charge_succeeded": { en: "recorded a successful charge", ar: "تسجيل عملية دفع ناجحة" },
  "charge.create": { en: "recorded a charge", ar: "تسجيل مبلغ مستحق" },
  "payment.create": { en: "recorded a payment", ar: "تسجيل دفعة" },
  "payment.refund": { en: "recorded a refund", ar: "تسجيل استرداد" },
  "workspace.rename": { en: "renamed the clinic", ar: "تغيير اسم العيادة" },
  "staff.specialty_change": { en: "changed a staff member's specialty", ar: "تغيير تخصص أحد أفراد الطاقم" },
  "service.content_change": { en: "updated service listing content", ar: "تحديث محتوى خدمة" },
  "probe.phi_wall": { en: "ran a security check", ar: "إجراء فحص أمني" },
  "staff.edit": { en: "updated a staff member's details", ar: "تعديل بيانات أحد أفراد الطاقم" },
  "staff.seat_create": { en: "added a staff member", ar: "إضافة فرد إلى الطاقم" },
  "staff.seat_invite": { en: "gave a staff member a sign-in", ar: "منح حساب دخول لأحد أفراد الطاقم" },
  "staff.seat_revoke": { en: "removed a staff member's access", ar: "سحب وصول أحد أفراد الطاقم إلى التطبيق" },
  "staff.role_change": { en: "changed a staff member's role", ar: "تغيير دور أحد أفراد الطاقم" },
  "staff.password_reset": {
    en: "reset a staff member's password",
    ar: "إعادة تعيين كلمة مرور أحد أفراد الطاقم",
  },
  "payment.delete": { en: "deleted a payment", ar: "حذف دفعة" },
  "charge.edit": { en: "changed a price on an invoice", ar: "تغيير سعر في فاتورة" },
  "charge.delete": { en: "deleted an invoice line", ar: "حذف بند من فاتورة" },
  "export.create": { en: "exported data", ar: "تصدير بيانات" },
  "import.restore": { en: "restored data from a backup", ar: "استعادة بيانات من نسخة احتياطية" },
} satisfies Words;

/**
 * The union of the keys above, such as "patient.create" or "charge.edit", so it grows and shrinks
 * with the table and needs no list of its own. Removing or renaming a key breaks the type check
 * wherever the old name is still used as an `ActivityAction`. The type exists only while
 * compiling: an action that arrives as a plain string can still be missing from the table, and
 * looking it up then gives undefined. `ENTITY_WORDS` below is annotated as `Words` instead, so it
 * takes any string as a key, and the compiler does not notice an entity type that has no entry.
 */
export type ActivityAction = keyof typeof ACTION_WORDS;

/** By entity type. */
export const ENTITY_WORDS: Words = {
  clinic_workspace_setup: { en: "clinic settings", ar: "إعدادات العيادة" },
  staff_profile: { en: "a staff member", ar: "أحد أفراد الطاقم" },
  clinic_service: { en: "a service", ar: "خدمة" },
  reservation: { en: "a booking", ar: "حجز" },
  patient: { en: "a patient record", ar: "سجل مريض" },
  visit: { en: "a visit", ar: "زيارة" },
  patient_charge: { en: "an invoice", ar: "فاتورة" },
  patient_payment: { en: "a payment", ar: "دفعة" },
  site_brand: { en: "the website", ar: "الموقع الإلكتروني" },
  export_job: { en: "an export", ar: "تصدير" },
};

/** By entity type and field. */
export const FIELD_WORDS = {
  "clinic_workspace_setup.clinic_name": { en: "the clinic name", ar: "اسم العيادة" },
  "clinic_workspace_setup.clinic_name_ar": { en: "the clinic's Arabic name", ar: "اسم العيادة بالعربية" },
  "staff_profile.specialty": { en: "specialty", ar: "التخصص" },
  "staff_profile.specialty_ar": { en: "specialty (Arabic)", ar: "التخصص بالعربية" },
  "staff_profile.full_name": { en: "the name", ar: "الاسم" },
  "staff_profile.full_name_ar": { en: "the Arabic name", ar: "الاسم بالعربية" },
  "clinic_service.name": { en: "the service name", ar: "اسم الخدمة" },
  "clinic_service.name_ar": { en: "the service name (Arabic)", ar: "اسم الخدمة بالعربية" },
  "clinic_service.description": { en: "the service description", ar: "وصف الخدمة" },
  "clinic_service.description_ar": { en: "the service description (Arabic)", ar: "وصف الخدمة بالعربية" },
  "clinic_service.mins": { en: "the duration in minutes", ar: "المدة بالدقائق" },
  "clinic_service.price_iqd": { en: "the price in dinars", ar: "السعر بالدينار" },
  "reservation.time": { en: "the appointment time", ar: "الموعد" },
  "reservation.name": { en: "the name on a booking", ar: "اسم صاحب الحجز" },
  "reservation.mobile_phone": { en: "the phone number on a booking", ar: "رقم هاتف صاحب الحجز" },
  "visit.total": { en: "total", ar: "الإجمالي" },
  "visit.paid": { en: "paid", ar: "المدفوع" },
  "patient.chief_complaint": { en: "the chief complaint", ar: "الشكوى الرئيسية" },
  "patient.duration": { en: "the duration", ar: "المدة" },
  "patient.present_illness": { en: "the present illness", ar: "المرض الحالي" },
  "patient.systems_review": { en: "the systems review", ar: "مراجعة أجهزة الجسم" },
  "patient.past_medical_surgical": { en: "the medical and surgical history", ar: "التاريخ الطبي والجراحي" },
  "patient.drug_allergy": { en: "drugs and allergies", ar: "الأدوية والحساسية" },
  "patient.family_history": { en: "the family history", ar: "التاريخ العائلي" },
  "patient.social_history": { en: "the social history", ar: "التاريخ الاجتماعي" },
  "patient.investigations": { en: "the investigations", ar: "الفحوصات" },
  "patient.treatment": { en: "the treatment", ar: "العلاج" },
  "patient.management": { en: "the management", ar: "التدبير العلاجي" },
  "patient_payment.payment": { en: "a payment", ar: "دفعة" },
  "patient_payment.refund": { en: "a refund", ar: "استرداد" },
  "patient_charge_item.line": { en: "an invoice line", ar: "بند في فاتورة" },
} satisfies Words;

/**
 * The part of each key behind its first dot, collected into one union: "visit.total" gives "total"
 * and "patient.duration" gives "duration". The entity type is lost on the way.
 * "clinic_service.name" and "reservation.name" both give "name", so the type accepts that field
 * for any entity, even one for which the table has no such entry; a lookup still needs the full
 * key. The condition is tested for all keys together, not for one after another. A single key
 * without a dot would therefore turn the whole type into never, and not just drop out of it.
 */
export type ActivityField = keyof typeof FIELD_WORDS extends `${string}.${infer Field}` ? Field : never;
