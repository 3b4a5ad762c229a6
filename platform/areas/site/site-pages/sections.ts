// The parts of the public site's plain pages. Each is null when the clinic has published nothing for it. `html` escapes
// every value, so what people typed is shown as text.
import { html } from "hono/html";
import { fmtIqd } from "../../../../src/data/tables/money.ts";
import { phoneKey } from "../../../../src/data/tables/phones.ts";
import { isSiteLink } from "../../../../src/data/tables/site-link.ts";
import type { PublicContent } from "../public-content.ts";
import type { Copy } from "./copy.ts";

/** What a page is made of, and how its reader wants it. */
export type View = PublicContent & {
  isAr: boolean;
  t: Copy;
  /** The text in the reader's language, or in the other one if there is only that. */
  say: (ar: string, en: string) => string;
  /** The address of another page of the site. */
  to: (leaf: string) => string;
};

export type Markup = ReturnType<typeof html>;
type Section = (view: View) => Markup | null;

/** Null when there is nothing to show. */
const each = <Item>(items: Item[], show: (item: Item) => Markup | null): Markup[] | null => {
  const shown = items.map(show).filter((item) => item !== null);
  return shown.length > 0 ? shown : null;
};

const paragraph = (text: string, look = "") =>
  text.trim() ? html`<p dir="auto" class="text ${look}">${text.trim()}</p>` : null;

export const picture = (mediaId: string | null | undefined, alt = "", look = "") =>
  mediaId
    ? html`<img src="/api/site/media/${encodeURIComponent(mediaId)}" alt="${alt}" class="${look}">`
    : null;

const link = (address: string | undefined, label: string) =>
  address && isSiteLink(address) ? html`<a href="${address}" rel="noopener noreferrer">${label}</a>` : null;

const phoneLink = (phone: string) => {
  const number = phoneKey(phone);
  return number
    ? html`<a href="tel:+${number}" dir="ltr">${phone}</a>`
    : html`<span dir="auto">${phone}</span>`;
};

const emailLink = (email: string) =>
  /^[\w.+-]+@[\w.-]+$/.test(email)
    ? html`<a href="mailto:${email}" dir="ltr">${email}</a>`
    : html`<span dir="auto">${email}</span>`;

const hero: Section = ({ brand, say, t, to }) => html`
  ${paragraph(say(brand.taglineAr, brand.taglineEn), "kicker")}
  <h1 dir="auto">${say(brand.heroAr, brand.heroEn) || say(brand.nameAr, brand.nameEn)}</h1>
  ${paragraph(say(brand.heroSubAr, brand.heroSubEn), "lead")}
  <a class="button" href="${to("/book")}">${t.pages.book}</a>
  ${picture(brand.heroMediaId, "", "wide")}`;

const stats: Section = ({ brand, say }) => {
  const numbers = each(
    brand.stats.filter(({ value }) => value.trim()),
    ({ value, label_ar, label_en }) =>
      html`<li><b dir="auto">${value}</b> <span dir="auto">${say(label_ar, label_en)}</span></li>`,
  );
  return numbers && html`<ul class="numbers">${numbers}</ul>`;
};

const images = (view: View, pictures: PublicContent["posts"][number]["images"], name: string) => {
  const shown = each(pictures, ({ mediaId, captionAr, captionEn }) => {
    const caption = view.say(captionAr, captionEn);
    return html`<figure>
      ${picture(mediaId, caption || name)}
      ${caption && html`<figcaption dir="auto" aria-hidden="true">${caption}</figcaption>`}
    </figure>`;
  });
  return shown && html`<div class="pictures">${shown}</div>`;
};

const services: Section = (view) => {
  const { isAr, say, t } = view;
  const cards = each(view.services, (service) => {
    const name = say(service.nameAr, service.nameEn);
    const price = service.priceIqd === null ? t.priceOnRequest : fmtIqd(service.priceIqd, isAr);
    return html`<li data-record="${service.id}">
      <h3 dir="auto">${name}</h3>
      ${paragraph(say(service.descAr, service.descEn))}
      <p class="facts">
        ${service.mins > 0 && html`<span>${t.minutes(service.mins)}</span>`}
        <b>${price}</b>
      </p>
      ${images(view, service.images, name)}
    </li>`;
  });
  return cards && html`<ul class="cards">${cards}</ul>`;
};

type Comment = PublicContent["team"][number]["comments"][number];

const opinion = ({ say, t }: View, comment: Comment, about = "") => {
  const { id, authorName, bodyAr, bodyEn, rating } = comment;
  const stars = rating && "★".repeat(rating) + "☆".repeat(5 - rating);
  return html`<blockquote data-record="${id}">
    ${stars && html`<span class="stars" role="img" aria-label="${t.outOfFive(rating)}">${stars}</span>`}
    ${paragraph(say(bodyAr, bodyEn))}
    <footer dir="auto">${authorName}${about && html` · <bdi>${about}</bdi>`}</footer>
  </blockquote>`;
};

const team: Section = (view) => {
  const { say, t } = view;
  const cards = each(view.team, (member) => {
    const { yearsExperience: years } = member;
    return html`<li data-record="${member.id}">
      ${picture(member.photoMediaId, "", "portrait")}
      <h3 dir="auto">${say(member.nameAr, member.nameEn)}</h3>
      ${paragraph(say(member.titleAr, member.titleEn), "kicker")}
      ${paragraph(say(member.bioAr, member.bioEn))}
      ${paragraph(say(member.credentialsAr, member.credentialsEn), "soft")}
      ${years ? html`<p class="facts">${t.years(years)}</p>` : null}
      ${each(member.comments, (comment) => opinion(view, comment))}
    </li>`;
  });
  return cards && html`<ul class="cards">${cards}</ul>`;
};

/** Those that the clinic wants on its home page. */
const opinions: Section = (view) => {
  const featured = view.team.flatMap(({ comments, nameAr, nameEn }) =>
    comments
      .filter((comment) => comment.featured)
      .map((comment) => opinion(view, comment, view.say(nameAr, nameEn))),
  );
  return featured.length > 0 ? html`<div class="cards">${featured}</div>` : null;
};

const gallery: Section = ({ brand }) => {
  const pictures = each(brand.appGallery, (id) => picture(id));
  return pictures && html`<div class="pictures">${pictures}</div>`;
};

const posts: Section = (view) => {
  const { say, t } = view;
  const cards = each(view.posts, (post) => {
    const title = say(post.titleAr, post.titleEn);
    return html`<li data-record="${post.id}">
      <p class="kicker">${t.kinds[post.kind]}</p>
      <h3 dir="auto">${title}</h3>
      ${paragraph(say(post.bodyAr, post.bodyEn))}
      ${images(view, post.images, title)}
    </li>`;
  });
  return cards && html`<ul class="cards wide-cards">${cards}</ul>`;
};

const results: Section = (view) => {
  const { say, t } = view;
  const cards = each(view.results, (result) => {
    const title = say(result.titleAr, result.titleEn);
    const service = view.services.find(({ id }) => id === result.serviceId);
    const photo = (mediaId: string | null, label: string) =>
      mediaId && html`<figure>${picture(mediaId, title)}<figcaption>${label}</figcaption></figure>`;
    return html`<li data-record="${result.id}">
      ${service && html`<p class="kicker" dir="auto">${say(service.nameAr, service.nameEn)}</p>`}
      <h3 dir="auto">${title}</h3>
      ${paragraph(say(result.captionAr, result.captionEn))}
      <div class="pair">${photo(result.beforeMediaId, t.before)}${photo(result.afterMediaId, t.after)}</div>
    </li>`;
  });
  return cards && html`<ul class="cards wide-cards">${cards}</ul>`;
};

const about: Section = ({ brand, say }) => paragraph(say(brand.aboutAr, brand.aboutEn), "lead");
const mission: Section = ({ brand, say }) => paragraph(say(brand.missionAr, brand.missionEn));

const values: Section = ({ brand, say }) => {
  const cards = each(brand.valuesList, ({ title_ar, title_en, desc_ar, desc_en }) => {
    const [title, text] = [say(title_ar, title_en), say(desc_ar, desc_en)];
    return title || text ? html`<li><h3 dir="auto">${title}</h3>${paragraph(text)}</li>` : null;
  });
  return cards && html`<ul class="cards">${cards}</ul>`;
};

const booking: Section = ({ brand, t }) => html`
  <p>${t.bookHere}</p>
  <a class="button" href="/portal">${t.openPortal}</a>
  ${brand.phone && html`<p>${t.newHere} ${phoneLink(brand.phone)}</p>`}`;

const contact: Section = ({ brand, say, t }) => {
  const line = (label: string, value: Markup | null | "") =>
    value ? html`<div><dt>${label}</dt><dd>${value}</dd></div>` : null;
  const lines = [
    line(t.address, paragraph(say(brand.addressAr, brand.addressEn))),
    line(t.hours, paragraph(say(brand.hoursAr, brand.hoursEn))),
    line(t.phone, brand.phone && phoneLink(brand.phone)),
    line(t.email, brand.email && emailLink(brand.email)),
  ].filter((shown) => shown !== null);
  const links = [
    link(brand.mapUrl, t.map),
    ...Object.entries(t.socials).map(([site, name]) =>
      link(brand.socials[site as keyof Copy["socials"]], name),
    ),
  ].filter((shown) => shown !== null);
  if (lines.length + links.length === 0) return null;
  return html`
    ${lines.length > 0 && html`<dl>${lines}</dl>`}
    ${links.length > 0 && html`<p class="links">${links}</p>`}`;
};

export const sections = {
  hero,
  stats,
  services,
  opinions,
  team,
  results,
  posts,
  gallery,
  about,
  mission,
  values,
  booking,
  contact,
};
