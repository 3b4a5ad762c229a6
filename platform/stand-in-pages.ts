// Small pages in the place of the public web site's own, so that the app's links lead somewhere.

const page = (title: string, titleAr: string, text: string, textAr: string) => `<!doctype html>
<html lang="ar" dir="rtl">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${titleAr} · ${title}</title>
<style>
  body { max-width: 38rem; margin: 3rem auto; padding: 0 1.25rem; font: 1.0625rem/1.8 system-ui, sans-serif; color: #1c2b27; background: #fbfaf7 }
  section + section { margin-top: 2.5rem; padding-top: 1.5rem; border-top: 1px solid #d9d5ca }
  h1 { font-size: 1.5rem }
</style>
<section id="agreement">
  <h1>${titleAr}</h1>
  <p>${textAr}</p>
</section>
<section lang="en" dir="ltr">
  <h1>${title}</h1>
  <p>${text}</p>
</section>
</html>
`;

export const standInPages: Record<string, string> = {
  "/privacy": page(
    "Privacy",
    "الخصوصية",
    "This copy of the platform runs on one machine, and its records stay there. The clinic's own privacy policy belongs on this page.",
    "تعمل هذه النسخة على جهاز واحد وتبقى سجلاتها عليه. هنا مكان سياسة خصوصية العيادة.",
  ),
  "/terms": page(
    "Terms of use",
    "شروط الاستخدام",
    "This copy of the platform is for trying out the app. The agreement between the clinic and its staff belongs on this page.",
    "هذه النسخة لتجربة التطبيق. هنا مكان الاتفاقية بين العيادة وموظفيها.",
  ),
  "/download": page(
    "Download the app",
    "تنزيل التطبيق",
    "This copy of the platform is for trying out the app. The installers for Android and Windows belong on this page.",
    "هذه النسخة لتجربة التطبيق. هنا مكان ملفات التثبيت لأندرويد وويندوز.",
  ),
};
