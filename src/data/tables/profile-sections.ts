// The sections that a patient's profile as a Word document may have. They stand in it in this order.

export const PROFILE_DOCX_SECTIONS = [
  { key: "baseline", en: "Baseline history & examination", ar: "التاريخ المرضي والفحص" },
  { key: "specialty", en: "Specialty history", ar: "سجلّات التخصّص" },
  { key: "visits", en: "Visits", ar: "الزيارات" },
  { key: "mx", en: "Procedures ledger", ar: "سجل الإجراءات" },
  { key: "billing", en: "Billing ledger", ar: "السجل المالي" },
  { key: "advice", en: "Advice & prescriptions", ar: "الإرشادات والوصفات" },
  { key: "notes", en: "Clinical notes & queries", ar: "الملاحظات والاستفسارات" },
  { key: "summary", en: "Treatment plan & summary", ar: "الخطة العلاجية والملخّص" },
  { key: "media", en: "Media album", ar: "ألبوم الوسائط" },
] as const;

export type ProfileSection = (typeof PROFILE_DOCX_SECTIONS)[number]["key"];
