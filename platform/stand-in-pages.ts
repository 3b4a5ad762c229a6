// Small pages in the place of the product's own web site, so that the app's links lead somewhere. A clinic's site is made
// from what the clinic publishes, see `areas/site/site-pages.ts`.

type Text = [title: string, text: string];
/**
 * The id goes on the Arabic half only, so `/terms#agreement` opens the agreement in Arabic, with
 * the English half further down the page. Without an id a section gets "top", so at most one
 * section of a page can go without: two would share the same id.
 */
type Section = { ar: Text; en: Text; id?: string };

/**
 * Keyed by the path of the page. The order in a list counts: the first section gives the browser
 * title in both languages, and the others follow it under a line. A list needs at least one
 * section, since an empty one would still make a page, with "undefined · undefined" as its title.
 */
const pages: Record<string, Section[]> = {
  "/privacy": [
    {
      ar: [
        "سياسة الخصوصية",
        "هذه نسخة للتجربة، تعمل على جهاز واحد وتبقى سجلاتها عليه. في هذه الصفحة تضع العيادة سياسة الخصوصية الخاصة بها.",
      ],
      en: [
        "Privacy policy",
        "This copy of the platform runs on one machine, and its records stay there. The clinic's own privacy policy belongs on this page.",
      ],
    },
  ],
  "/terms": [
    {
      ar: ["شروط الاستخدام", "هذه نسخة للتجربة. في هذه الصفحة توضع شروط استخدام التطبيق."],
      en: [
        "Terms of use",
        "This copy of the platform is for trying out the app. Its terms of use belong on this page.",
      ],
    },
    {
      id: "agreement",
      ar: ["اتفاقية الخدمة", "هنا توضع الاتفاقية بين المنصّة ومن يستخدمها من عيادات ومرضى."],
      en: [
        "Service agreement",
        "The agreement between the platform and the clinics and patients who use it belongs here.",
      ],
    },
  ],
  "/legal/delete-account": [
    {
      ar: [
        "حذف الحساب",
        "يحذف الموظف حسابه من داخل التطبيق. أما المريض فيطلب ذلك من تطبيقه، وتغلق العيادة دخوله. السجلات الطبية تبقى لدى العيادة. هذه نسخة للتجربة، ولا يمكن إرسال الطلب من هذه الصفحة.",
      ],
      en: [
        "Deleting an account",
        "Staff delete their account in the app. Patients ask for it in theirs, and the clinic closes their access. Clinical records stay with the clinic. This copy of the platform takes no requests on this page.",
      ],
    },
  ],
  "/download": [
    {
      ar: [
        "تنزيل التطبيق",
        "في هذه الصفحة توضع تطبيقات موظفي العيادة لأندرويد وويندوز. هذه نسخة للتجربة وليس فيها ملفات للتنزيل، لكن كل شيء يعمل في المتصفح أيضاً، ما عدا أرشيف العيادة الكامل والاستعادة.",
      ],
      en: [
        "Download the app",
        "The staff's apps for Android and Windows belong on this page. This copy of the platform offers no files here; everything but full archives and restores also works in the browser.",
      ],
    },
  ],
  "/download/patient": [
    {
      ar: [
        "تطبيق المرضى",
        "في هذه الصفحة يوضع تطبيق المرضى. هذه نسخة للتجربة وليس فيها ملفات للتنزيل، لكن التطبيق يعمل في المتصفح.",
      ],
      en: [
        "The patients' app",
        "The patients' app belongs on this page. This copy of the platform offers no files here; the app also works in the browser.",
      ],
    },
  ],
};

/**
 * Puts title, text and attributes into the markup as they are, without escaping. That holds as
 * long as they come from the constants above: a `<` or `&` in a text would be read as HTML. The
 * English sections pass their own `lang` and `dir`, because the page as a whole is set to Arabic,
 * right to left.
 */
const article = ([title, text]: Text, attributes: string) => `<section ${attributes}>
  <h1>${title}</h1>
  <p>${text}</p>
</section>`;

/** The sections, Arabic first. An address can lead to one by its id. */
const html = (sections: Section[]) => `<!doctype html>
<html lang="ar" dir="rtl">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${sections[0]?.ar[0]} · ${sections[0]?.en[0]}</title>
<style>
  body { max-width: 38rem; margin: 3rem auto; padding: 0 1.25rem; font: 1.0625rem/1.8 system-ui, sans-serif; color: #1c2b27; background: #fbfaf7 }
  section + section { margin-top: 2.5rem; padding-top: 1.5rem; border-top: 1px solid #d9d5ca }
  h1 { font-size: 1.5rem }
</style>
${sections.map(({ ar, id }) => article(ar, `id="${id ?? "top"}"`)).join("\n")}
${sections.map(({ en }) => article(en, 'lang="en" dir="ltr"')).join("\n")}
</html>
`;

/**
 * Made once, when the module is loaded: each path leads to a finished HTML document as a string,
 * so a request costs no more than a lookup. The paths are those of `pages`, and a new entry there
 * needs nothing here.
 */
export const standInPages: Record<string, string> = Object.fromEntries(
  Object.entries(pages).map(([path, sections]) => [path, html(sections)]),
);
