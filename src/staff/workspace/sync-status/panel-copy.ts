// What the sync panel says.
import type { Attention } from "../../../data/offline/queued-write.ts";
import { counted } from "../../../data/tables/counted.ts";
import { fmtIqd } from "../../../data/tables/money.ts";

/**
 * English sets the shape for both languages: `ar` is checked against its keys and the parameters
 * of its functions. A new text starts here, and `ar` doesn't compile until it has one too.
 */
const en = {
  panel: "Sync status",
  disputed: "Network up, server unreachable",
  noConnection: "No connection",
  connected: "Connected",
  lastSynced: "Last synced: ",
  never: "not synced yet",
  // The unit is a single letter, so one template fits each number: 1 gives "1s ago" and 5 gives
  // "5s ago". Whoever calls picks the unit; 90 would read "90s ago", not a minute and a half.
  secondsAgo: (s: number) => `${s}s ago`,
  minutesAgo: (m: number) => `${m}m ago`,
  hoursAgo: (h: number) => `${h}h ago`,
  daysAgo: (d: number) => `${d}d ago`,
  savedHere: counted("en", {
    one: "1 change saved on this device — it is sent when the connection returns and the app is open.",
    other:
      "{n} changes saved on this device — they are sent when the connection returns and the app is open.",
  }),
  onceAWeek:
    "Until everything is sent, open the app here at least once a week. Otherwise this browser may delete what is waiting.",

  stuckGroup: "Still trying — the connection is not answering",
  stuck:
    "Saved on this device and not lost — it has been retrying automatically for over 10 minutes with no answer from the server.",
  gotIt: "Got it",
  earlierGroup: "From your earlier account — not sent yet",
  // `day` has to arrive as finished text, in the reader's language; it is put in unchanged.
  earlier: (day: string) => `recorded on ${day} — check that it still holds`,
  send: "Send",
  refusedGroup: "Refused by the server — not lost",
  refused: "server refused",
  // Takes the whole entry and not a text, so that the language of the panel also picks which of
  // its two messages is shown.
  words: ({ messageEn }: Attention) => messageEn,
  knownPhone: "A file with this number already exists",
  createsAnyway: "“Retry” creates a new one anyway.",
  waitsFor: (other: string) => `waits for “${other}” — retry that, and this is sent too`,
  exhausted: "gave up after repeated attempts",
  retry: "Retry",
  copy: "Copy text",
  copied: "Copied ✓",
  dismiss: "Dismiss",
  discard: "Discard for good?",

  /** Kinds of writes and states of teeth. The device keeps the English words, so only other languages need tables. */
  kinds: {} as Record<string, string>,
  teeth: {} as Record<string, string>,
  // The flag is false here and true in `ar`. Callers pass only the amount, and can't mix the
  // languages.
  dinars: (amount: string) => fmtIqd(amount, false),
};

/**
 * `typeof en` makes a missing key an error and gives the functions below their parameter types. In
 * the counted texts 1 takes `one`, 2 `two`, 3 `few`, 11 `many` and 100 `other`. A form that is
 * left out falls back to `other`, so `many` is given only where the noun changes: 11 days need
 * «يوماً», while 11 minutes keep the noun of `other`. Seconds have a `zero` as well, which says
 * "now".
 */
const ar: typeof en = {
  panel: "حالة المزامنة",
  disputed: "الشبكة موجودة لكن الخادم لا يستجيب",
  noConnection: "لا يوجد اتصال",
  connected: "متصل",
  lastSynced: "آخر مزامنة: ",
  never: "لم تتم المزامنة بعد",
  secondsAgo: counted("ar", {
    zero: "الآن",
    one: "منذ ثانية",
    two: "منذ ثانيتين",
    few: "منذ {n} ثوانٍ",
    other: "منذ {n} ثانية",
  }),
  minutesAgo: counted("ar", {
    one: "منذ دقيقة",
    two: "منذ دقيقتين",
    few: "منذ {n} دقائق",
    other: "منذ {n} دقيقة",
  }),
  hoursAgo: counted("ar", {
    one: "منذ ساعة",
    two: "منذ ساعتين",
    few: "منذ {n} ساعات",
    other: "منذ {n} ساعة",
  }),
  daysAgo: counted("ar", {
    one: "منذ يوم",
    two: "منذ يومين",
    few: "منذ {n} أيام",
    many: "منذ {n} يوماً",
    other: "منذ {n} يوم",
  }),
  savedHere: counted("ar", {
    one: "تغيير واحد محفوظ على هذا الجهاز وسيُرسل عند عودة الاتصال والتطبيق مفتوح.",
    two: "تغييران محفوظان على هذا الجهاز وسيُرسلان عند عودة الاتصال والتطبيق مفتوح.",
    few: "{n} تغييرات محفوظة على هذا الجهاز وستُرسل عند عودة الاتصال والتطبيق مفتوح.",
    many: "{n} تغييراً محفوظاً على هذا الجهاز وسيُرسل عند عودة الاتصال والتطبيق مفتوح.",
    other: "{n} تغيير محفوظ على هذا الجهاز وسيُرسل عند عودة الاتصال والتطبيق مفتوح.",
  }),
  onceAWeek:
    "إلى أن يُرسل كل شيء، افتح التطبيق هنا مرة في الأسبوع على الأقل، وإلا فقد يحذف المتصفح ما لم يُرسل بعد.",

  stuckGroup: "لا تزال تُحاول — الاتصال لا يستجيب",
  stuck:
    "محفوظة على هذا الجهاز ولم تُفقد — الجهاز يعيد المحاولة تلقائياً منذ أكثر من ١٠ دقائق دون أن يستجيب الخادم.",
  gotIt: "فهمت",
  earlierGroup: "من حسابك السابق — لم تُرسَل بعد",
  earlier: (day) => `سُجّل في ${day} — تأكّد أنه ما زال صحيحاً`,
  send: "إرسال",
  refusedGroup: "رفضها الخادم — لم تُفقد",
  refused: "رفض من الخادم",
  words: ({ messageAr }) => messageAr,
  knownPhone: "يوجد ملف بهذا الرقم",
  createsAnyway: "«إعادة المحاولة» تنشئ ملفاً جديداً على أي حال.",
  waitsFor: (other) => `بانتظار «${other}» — أعد محاولة إرساله فيُرسل هذا معه`,
  exhausted: "تعذّر الإرسال بعد محاولات متكررة",
  retry: "إعادة المحاولة",
  copy: "نسخ النص",
  copied: "نُسخ ✓",
  dismiss: "تجاهل",
  discard: "تأكيد الحذف؟",

  kinds: {
    "New patient": "مريض جديد",
    "Patient edit": "تعديل بيانات مريض",
    "Approve booking request": "قبول طلب حجز",
    "Decline booking request": "رفض طلب حجز",
    Arrival: "وصول مريض",
    Note: "ملاحظة",
    Message: "رسالة",
    Tooth: "حالة سن",
    "Tooth cleared": "مسح حالة سن",
    Mx: "إجراء",
    "Mx edit": "تعديل إجراء",
    "Mx remove": "حذف إجراء",
    "Rx edit": "تعديل وصفة",
    "Invoice payment": "دفعة فاتورة",
    "Invoice refund": "استرداد من فاتورة",
    "Stock used": "صرف من المخزون",
    "Notification read": "قراءة إشعار",
    "Notification done": "تعليم إشعار بأنه «تم»",
    "Notification pin": "تثبيت إشعار",
  },
  teeth: { ok: "سليم", watch: "تحت المراقبة", problem: "مشكلة" },
  dinars: (amount) => fmtIqd(amount, true),
};

/**
 * `kinds` and `teeth` are cast to open records in `en`, so this type promises a string for
 * whatever key is looked up. The English tables are empty and give undefined, so a lookup needs
 * the English word as its fallback. In Arabic "Note" gives «ملاحظة», but a kind without an entry
 * gives undefined too.
 */
export type PanelCopy = typeof en;
export const PANEL_COPY = { en, ar };
