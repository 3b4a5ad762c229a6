import type { StaffTexts } from "./en.ts";

export const texts: StaffTexts = {
  notifChat: "محادثة الفريق",
  notifPassword: "كلمة المرور",
  noteAnchorPrefix: "ملاحظة",
  notifArchiveTitle: "الأرشيف",
  notifArchiveLede: "الإشعارات المُغلقة والمُخفاة — لا شيء هنا محذوف.",
  notifArchiveEmpty: "لا يوجد شيء مؤرشف بعد.",
  notifArchiveLoading: "جارٍ التحميل…",
  notifArchiveLoadError: "تعذّر تحميل الأرشيف.",
  notifArchiveRetry: "إعادة المحاولة",
  notifArchiveLoadMore: "تحميل الأقدم",
  notifArchiveFilterType: "النوع",
  notifArchiveFilterSender: "المرسل",
  notifArchiveAllTypes: "كل الأنواع",
  notifArchiveAllSenders: "كل المرسلين",
  notifArchiveReasonClosed: "مُغلق",
  notifArchiveReasonDismissed: "أخفيته بنفسك",
  alertClose: "إغلاق",
};
