// How much of an alert a device shows, so that a lock screen need not show names to people who pass by. The device
// applies it to its own alerts, the platform to those that it pushes.

/** In the order of the picker. */
export const NOTIFY_DETAIL_LEVELS = ["full", "brief", "private"] as const;
export type NotifyDetailLevel = (typeof NOTIFY_DETAIL_LEVELS)[number];

export type NotifyPrefs = { popup: boolean; sound: boolean; vibrate: boolean; detail: NotifyDetailLevel };

export const DEFAULT_NOTIFICATION_PREFS: NotifyPrefs = {
  popup: true,
  sound: true,
  vibrate: true,
  detail: "full",
};

export const coerceNotifyDetail = (value: unknown): NotifyDetailLevel =>
  NOTIFY_DETAIL_LEVELS.find((level) => level === value) ?? "full";

/** Settings as they were stored or sent, with the default for each field that is missing or wrong. */
export function normalizeNotifyPrefs(value: unknown): NotifyPrefs {
  const { popup, sound, vibrate, detail } = (value ?? {}) as Record<string, unknown>;
  const on = (given: unknown) => (typeof given === "boolean" ? given : true);
  return { popup: on(popup), sound: on(sound), vibrate: on(vibrate), detail: coerceNotifyDetail(detail) };
}

export const NOTIFY_PRIVATE_LINE = {
  titleAr: "تافرين",
  title: "Tavrin",
  bodyAr: "لديك تنبيه من تافرين — افتح التطبيق",
  body: "You have an alert from Tavrin — open the app",
};

/** What each kind of push is called where only its kind may show. The staff's alerts have these names everywhere. */
export const NOTIFY_BRIEF_TITLES = {
  arrived: { ar: "وصول", en: "Arrived" },
  new_booking: { ar: "حجز جديد", en: "New booking" },
  change: { ar: "تغيير", en: "Change" },
  chat: { ar: "محادثة الفريق", en: "Team chat" },
  note: { ar: "ملاحظة", en: "Note" },
  password: { ar: "كلمة المرور", en: "Password" },
  username: { ar: "اسم المستخدم", en: "Username" },
  booking_requested: { ar: "حجز جديد", en: "New booking" },
  booking_approved: { ar: "تأكيد حجز", en: "Booking confirmed" },
  booking_declined: { ar: "تعذّر الحجز", en: "Booking not confirmed" },
  booking_cancelled: { ar: "إلغاء", en: "Cancellation" },
  chat_reply: { ar: "ردّ العيادة", en: "Clinic reply" },
  patient_message: { ar: "ردّ مراجع", en: "Patient message" },
  reminder: { ar: "تذكير موعد", en: "Appointment reminder" },
  clinic_message: { ar: "رسالة من العيادة", en: "Clinic message" },
  test: { ar: "تنبيه تجريبي", en: "Test alert" },
  notification: { ar: "تنبيه", en: "Alert" },
  /** No kind of its own: apps get it as a "notification", with this name in the field `news`. */
  booking_moved: { ar: "تغيّر الموعد", en: "Appointment moved" },
};
type Titled = keyof typeof NOTIFY_BRIEF_TITLES;
export type PushNews = "booking_moved";
export type PushKind = Exclude<Titled, PushNews>;

const bilingual = (ar: string, en: string) => [ar, en].filter((text) => text.trim()).join(" · ");

export function renderForDetail(
  { title, body, kind }: { title: string; body: string; kind?: string },
  detail: NotifyDetailLevel,
): { title: string; body: string } {
  if (detail === "full") return { title, body };
  if (detail === "brief") {
    const isKnown = kind !== undefined && Object.hasOwn(NOTIFY_BRIEF_TITLES, kind);
    const { ar, en } = NOTIFY_BRIEF_TITLES[isKnown ? (kind as Titled) : "notification"];
    return { title: bilingual(ar, en), body: "" };
  }
  const line = NOTIFY_PRIVATE_LINE;
  return { title: bilingual(line.titleAr, line.title), body: bilingual(line.bodyAr, line.body) };
}
