// The texts of the public site's plain pages that the clinic doesn't write itself.
import { counted } from "../../../../src/data/tables/counted.ts";
import { num } from "../../../../src/data/tables/money.ts";

/**
 * The English texts also set the shape: Copy is their type, so a new text here has to be added in
 * Arabic before the types agree. Counted texts and those with a value in them are functions, to be
 * called with a number or a finished day.
 */
const en = {
  pages: {
    home: "Home",
    services: "Services",
    team: "Team",
    results: "Results",
    updates: "Updates",
    about: "About",
    contact: "Book a visit",
    contactDetails: "Contact details",
    book: "Book a visit",
  },
  opinions: "What patients say",
  gallery: "Gallery",
  mission: "Our mission",
  values: "Our values",
  minutes: counted("en", { one: "{n} minute", other: "{n} minutes" }),
  years: counted("en", { one: "{n} year of experience", other: "{n} years of experience" }),
  priceOnRequest: "Price on request",
  outOfFive: (stars: number) => `${stars} out of 5`,
  kinds: { post: "News", event: "Event", procedure: "Procedure", achievement: "Achievement" },
  publishedOn: (day: string) => `Published ${day}`,
  before: "Before",
  after: "After",
  address: "Address",
  hours: "Opening hours",
  phone: "Phone",
  email: "Email",
  map: "Show on the map",
  socials: { facebook: "Facebook", instagram: "Instagram", whatsapp: "WhatsApp", tiktok: "TikTok", x: "X" },
  contactUs: "Contact us, and we’ll find a time for you.",
  hasUsername: "Do you have a username from us? You can also book in the patient app.",
  openPortal: "Open the patient app",
  credit: "Powered by Korvale",
  empty: {
    services: "Our services will be listed here soon. Ask us about anything until then.",
    team: "You’ll meet our team here soon.",
    results: "There are no cases here yet. We only show them when the patient agrees.",
    updates: "No news at the moment.",
    about: "We’ll introduce ourselves here soon.",
    contactDetails: "Our address and phone number will be here soon.",
  },
};

/** Like the prices beside them. */
const countedInArabic = (forms: Parameters<typeof counted<"ar">>[1]) => {
  const count = counted("ar", forms);
  // num writes the digits the Arabic way once the form is chosen. For 30 the form is many, "{n}
  // دقيقة", which gives "30 دقيقة" and then "٣٠ دقيقة". The form for 2 has no number in it, so
  // nothing is left to convert.
  return (n: number) => num("ar", count(n));
};

/**
 * The type makes a missing or misspelt key an error. Counted texts need five forms here instead of
 * two: one and two are words without a digit, few is for numbers such as 5, and many for numbers
 * such as 30.
 */
const ar: typeof en = {
  pages: {
    home: "الرئيسية",
    services: "الخدمات",
    team: "الفريق",
    results: "النتائج",
    updates: "الأخبار",
    about: "عن العيادة",
    contact: "حجز موعد",
    contactDetails: "تفاصيل التواصل",
    book: "حجز موعد",
  },
  opinions: "آراء المرضى",
  gallery: "معرض الصور",
  mission: "رسالتنا",
  values: "قيمنا",
  minutes: countedInArabic({
    one: "دقيقة واحدة",
    two: "دقيقتان",
    few: "{n} دقائق",
    many: "{n} دقيقة",
    other: "{n} دقيقة",
  }),
  years: countedInArabic({
    one: "سنة خبرة",
    two: "سنتا خبرة",
    few: "{n} سنوات خبرة",
    many: "{n} سنة خبرة",
    other: "{n} سنة خبرة",
  }),
  priceOnRequest: "السعر عند الطلب",
  // The 5 is already written in Arabic digits, so only the stars go through num: 4 gives "٤ من ٥".
  outOfFive: (stars) => `${num("ar", stars)} من ٥`,
  kinds: { post: "خبر", event: "فعالية", procedure: "إجراء", achievement: "إنجاز" },
  // The day has to come in Arabic already, such as ١٢ آذار ٢٠٢٥, because nothing is converted
  // here.
  publishedOn: (day) => `نُشر في ${day}`,
  before: "قبل",
  after: "بعد",
  address: "العنوان",
  hours: "أوقات الدوام",
  phone: "الهاتف",
  email: "البريد الإلكتروني",
  map: "الموقع على الخريطة",
  socials: { facebook: "فيسبوك", instagram: "إنستغرام", whatsapp: "واتساب", tiktok: "تيك توك", x: "إكس" },
  contactUs: "تواصل معنا ونحدد لك موعداً.",
  hasUsername: "لديك اسم مستخدم من عيادتنا؟ يمكنك الحجز من تطبيق المريض أيضاً.",
  openPortal: "فتح تطبيق المريض",
  credit: "بدعم من كورفال",
  empty: {
    services: "ستجد خدماتنا هنا قريباً. وإلى ذلك الحين، اسألنا عن أي شيء.",
    team: "سنعرّفك على فريقنا هنا قريباً.",
    results: "لم ننشر أي حالة بعد. لا ننشر صورة أي مريض إلا بموافقته.",
    updates: "لا أخبار حالياً.",
    about: "سنعرّفك على عيادتنا هنا قريباً.",
    contactDetails: "سننشر عنواننا ورقم هاتفنا هنا قريباً.",
  },
};

export type Copy = typeof en;
/**
 * The keys are the language codes that showPage chooses between, so a page's texts can be picked
 * by its lang.
 */
export const COPY = { ar, en };
