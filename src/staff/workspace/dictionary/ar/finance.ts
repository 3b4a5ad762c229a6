/*
 * Arabic texts for billing at reception and for the intake record, held to the English keys by a
 * type-only import.
 */
import type { finance as English } from "../en/finance.ts";

/**
 * The `rec…` texts state a rule for reception: it may add or correct data but not erase it, and
 * deleting a recorded drug allergy is left to the doctor. A new wording has to keep that.
 */
export const finance: typeof English = {
  finLede:
    "فوترة الاستقبال — وثّق ما تمت فوترته لكل مريض بعد زيارته. السجل هو نفسه سجل Mx الذي يراه الطبيب، ومتزامن معه.",
  finSearchPh: "ابحث عن مريض للفوترة…",
  finArrivedTag: "وصل",
  finNoBill: "لم تتم الفوترة بعد",
  finBackQueue: "كل المرضى",
  finSelectHint: "اختر مريضاً من القائمة لتوثيق فواتيره.",
  finSelectTitle: "اختر مريضاً",
  invLast: "آخر فاتورة",

  recIntakeTitle: "سجل الاستقبال",
  recIntakeHint: "سجل يُؤخذ في الاستقبال — يُكمل الطبيب الفحص السريري.",
  recLockedHint: "يُكمله الطبيب",
  recNoBlank: "الاستقبال يضيف أو يصحّح البيانات ولا يمسحها. اكتب التصحيح، أو أبلغ الطبيب لحذفه.",
  recNoDelabel: "حذف حساسية دوائية مسجَّلة قرار الطبيب. اكتب التصحيح كاملاً، أو أبلغ الطبيب.",

  billingOutstanding: "المتبقي",
  billingCharged: "إجمالي الفواتير",
  billingBalanceBadgeAria: "الرصيد المتبقي",

  management: "التدبير",
};
