// What the changed fields of an earlier version are called. The platform names them by their columns, such as "title_en".
import type { RevisionEntity } from "../../../data/records/site.ts";
import type { Lang } from "../../../shell/boot/language.ts";

/** By the column, without the language at its end. Where one kind of content has its own word, the kind stands before it. */
const ARABIC: Record<string, string> = {
  name: "الاسم",
  title: "العنوان",
  "team title": "المسمّى / التخصص",
  body: "النص",
  desc: "الوصف",
  caption: "الوصف",
  kind: "النوع",
  images: "الصور",
  mins: "المدة",
  price_iqd: "السعر",
  site_visible: "الظهور على الموقع",
  published: "النشر",
  archived: "الأرشفة",
  sort_order: "الترتيب",
  bio: "النبذة",
  credentials: "المؤهلات",
  years_experience: "سنوات الخبرة",
  photo_media_id: "الصورة",
  author_name: "اسم المريض",
  rating: "التقييم",
  featured: "الإبراز في الرئيسية",
  service_id: "الخدمة المرتبطة",
  before_media_id: "صورة «قبل»",
  after_media_id: "صورة «بعد»",
  consent_confirmed: "موافقة المريض",
  city: "المدينة",
  phone: "الهاتف",
  email: "البريد الإلكتروني",
  tagline: "العبارة التعريفية",
  hero: "العنوان الرئيسي",
  hero_sub: "النص التمهيدي",
  about: "نبذة عن العيادة",
  mission: "الرسالة",
  values_list: "القيم",
  stats: "الأرقام البارزة",
  socials: "روابط التواصل",
  address: "عنوان العيادة",
  hours: "ساعات العمل",
  map_url: "رابط الخريطة",
  logo_media_id: "الشعار",
  hero_media_id: "صورة الواجهة",
  icon_media: "أيقونة التطبيق",
  app_gallery: "معرض التطبيق",
};

const ENDINGS: Record<string, string> = { _en: " · الإنجليزية", _ar: " · العربية" };

/** In English, and for a field that has no Arabic name, the words of the column. */
export function fieldWords(entity: RevisionEntity, field: string, lang: Lang): string {
  const language = ENDINGS[field.slice(-3)] ?? "";
  const name = language ? field.slice(0, -3) : field;
  const known = ARABIC[`${entity} ${name}`] ?? ARABIC[name];
  return lang === "ar" && known ? known + language : field.replaceAll("_", " ");
}
