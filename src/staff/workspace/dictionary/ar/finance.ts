import type { finance as English } from "../en/finance.ts";

export const finance: typeof English = {
  finTitle: "المالية",
  finLede: "سجّل فاتورة كل مريض بعد زيارته. سجل الفواتير هنا هو نفسه الذي يراه الطبيب.",
  finQueueTitle: "مرضى للفوترة",
  finSearchPh: "ابحث عن مريض للفوترة…",
  finArrivedTag: "وصل",
  finNoBill: "لم تتم الفوترة بعد",
  finBackQueue: "كل المرضى",
  finSelectHint: "اختر مريضاً من القائمة لتسجيل فواتيره.",
  finSelectTitle: "اختر مريضاً",
  invLast: "آخر فاتورة",

  recIntakeTitle: "سجل الاستقبال",
  recIntakeHint: "يُملأ في الاستقبال، ويُكمل الطبيب الفحص السريري.",
  recLockedHint: "يُكمله الطبيب",
  recNoBlank: "الاستقبال يضيف أو يصحّح البيانات ولا يمسحها. اكتب التصحيح، أو اطلب من الطبيب حذفها.",
  recNoDelabel: "حذف حساسية دوائية مسجَّلة قرار الطبيب. اكتب التصحيح كاملاً، أو أبلغ الطبيب.",

  billingOutstanding: "المتبقي",
  billingCharged: "إجمالي الفواتير",
  billingBalanceBadgeAria: "الرصيد المتبقي",

  management: "التدبير العلاجي",
};
