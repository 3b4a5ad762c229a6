// One plain page of the public site: its sections between the clinic's name and the way to the other pages.
import { readFileSync } from "node:fs";
import { html, raw } from "hono/html";
import type { Lang } from "../../../../src/data/tables/in-language.ts";
import { type SiteTokens, siteTokens } from "../../../../src/site-theme/site-tokens.ts";
import { arabicZero } from "../../../core/arabic-zero.ts";
import type { PublicContent } from "../public-content.ts";
import { COPY, type Copy } from "./copy.ts";
import { type Markup, picture, row, sections, typed, type View } from "./sections.ts";

/**
 * Both types take their keys from the copy and from `sections`, so a page whose title or part
 * doesn't exist won't compile.
 */
type SitePage = {
  name: keyof Copy["pages"];
  /**
   * They are drawn in this order. With a single one the page's title stands for its heading.
   * Adding a second brings in the h2 headings and moves the names of records from h2 to h3.
   */
  sections: (keyof typeof sections)[];
  /** Two addresses lead to some pages; the way to them is shown once. */
  isListed?: true;
};

/** By the end of their address. */
export const SITE_PAGES: Record<string, SitePage> = {
  "": {
    name: "home",
    sections: ["hero", "stats", "services", "opinions", "gallery", "contact"],
    isListed: true,
  },
  "/services": { name: "services", sections: ["services"], isListed: true },
  "/team": { name: "team", sections: ["team"], isListed: true },
  "/results": { name: "results", sections: ["results"], isListed: true },
  "/updates": { name: "updates", sections: ["posts"], isListed: true },
  "/about": { name: "about", sections: ["about", "mission", "values", "stats"], isListed: true },
  "/contact-details": { name: "contactDetails", sections: ["contact"], isListed: true },
  "/contact": { name: "contact", sections: ["booking", "contact"] },
  "/book": { name: "book", sections: ["booking", "contact"] },
};

/**
 * Read once, when the module loads, and written into the page together with the font, so that
 * neither needs a request of its own. The font's range is U+0660, the Arabic zero, and browsers
 * don't use it for other characters. `rules` searches this text for the names of the tokens.
 */
const style = `${readFileSync(new URL("page.css", import.meta.url), "utf8")}
@font-face {
  font-family: "Tavrin Zero";
  font-weight: 400 700;
  src: url("data:font/ttf;base64,${arabicZero.toString("base64")}");
  unicode-range: U+0660;
}`;

/** Of those tokens that the page reads. */
const rules = (tokens: SiteTokens) =>
  Object.entries(tokens)
    .filter(([name]) => style.includes(name))
    .map(([name, value]) => `${name}:${value}`)
    .join(";");

/** Above the sections of a page that has several subjects. */
const headings = ({ pages, ...t }: Copy): Partial<Record<keyof typeof sections, string>> => ({
  services: pages.services,
  opinions: t.opinions,
  gallery: t.gallery,
  mission: t.mission,
  values: t.values,
  contact: pages.contactDetails,
});

type Around = {
  lang: Lang;
  /**
   * Decides just whether the link to the other language is shown. `lang` alone decides how the
   * page is written.
   */
  hasEnglish: boolean;
  /** Where the platform's name in the footer leads. */
  creditLink: string;
};

export function sitePage(
  leaf: string,
  content: PublicContent,
  { lang, hasEnglish, creditLink }: Around,
): Markup {
  // `leaf` has to be a key of SITE_PAGES: empty for the home page, otherwise with its slash. The
  // cast checks nothing, and `page.sections` would throw for another address.
  const page = SITE_PAGES[leaf] as SitePage;
  const isAr = lang === "ar";
  const t = COPY[lang];
  const view: View = {
    ...content,
    isAr,
    t,
    // A text of spaces counts as missing: for an Arabic reader, " " and "Dental care" give "Dental
    // care". With both blank the result is "", which the sections take as nothing to show.
    say: (ar, en) => (isAr ? ar.trim() || en.trim() : en.trim() || ar.trim()),
    // Arabic is the language without a query, so English has to be carried along in the links:
    // "/team" becomes "/site/team" or "/site/team?lang=en".
    to: (other) => `/site${other}${isAr ? "" : "?lang=en"}`,
    hasOneSubject: page.sections.length === 1,
  };
  const { brand } = content;
  const name = view.say(brand.nameAr, brand.nameEn);
  const title = t.pages[page.name];
  // A section that gives null adds nothing, not even its heading. If no part is left, the page
  // shows its text for empty pages. The home page and the two with booking don't come to that,
  // because `hero` and `booking` don't give null.
  const parts = page.sections.flatMap((key) => {
    const shown = sections[key](view);
    // False or undefined where there is no heading, and `html` writes nothing for either. On
    // "/about", for example, the mission and the values get one, but the first text and the
    // numbers don't.
    const heading = !view.hasOneSubject && headings(t)[key];
    return shown
      ? html`<section data-site-section="${key}">${heading && html`<h2>${heading}</h2>`}${shown}</section>`
      : [];
  });
  const other = isAr ? { lang: "en", name: "English" } : { lang: "ar", name: "العربية" };

  // The styles go through `raw`, because browsers don't decode entities inside a style element and
  // escaped quotes would break the rules. On the home page `leaf` is empty, so the title is the
  // clinic's name alone and there is no h1 here: `hero` brings its own.
  return html`<!doctype html>
<html lang="${lang}" dir="${isAr ? "rtl" : "ltr"}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${leaf && `${title} · `}${name}</title>
<link rel="icon" href="${brand.iconMedia ? `/api/site/media/${brand.iconMedia.i192}` : "/favicon.svg"}">
<style>
:root{${raw(rules(siteTokens(brand.palette, brand.brandGrade)))}}
${raw(style)}
</style>
</head>
<body>
<header>
  <a class="clinic" href="${view.to("")}">${picture(brand.logoMediaId, "", "logo")}${typed("span", name)}</a>
  ${hasEnglish && html`<a href="?lang=${other.lang}" lang="${other.lang}" data-site-language>${other.name}</a>`}
  <nav>
    ${Object.entries(SITE_PAGES)
      .filter(([, { isListed }]) => isListed)
      .map(([key, listed]) => {
        const current = key === leaf ? raw(' aria-current="page"') : "";
        return html`<a href="${view.to(key)}"${current}>${t.pages[listed.name]}</a>`;
      })}
  </nav>
</header>
<main data-site-page="${leaf.slice(1) || "home"}">
  ${leaf && html`<h1>${title}</h1>`}
  ${parts.length > 0 ? parts : html`<p class="lead" data-site-empty>${t.empty[page.name as keyof Copy["empty"]]}</p>`}
</main>
<footer>
  ${page.sections.includes("booking") ? null : html`<a class="button" href="${view.to("/book")}">${t.pages.book}</a>`}
  <p>${row([name, view.say(brand.cityAr, brand.city)])}</p>
  <p><a href="${creditLink}" rel="noopener" data-site-credit>${t.credit}</a></p>
</footer>
</body>
</html>`;
}
