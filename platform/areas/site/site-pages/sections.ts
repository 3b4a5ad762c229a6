// The parts of the public site's plain pages. Each is null when the clinic has published nothing for it. `html` escapes
// every value, so what people typed is shown as text.
import { html, raw } from "hono/html";
import { SOCIAL_SITES } from "../../../../src/data/records/site.ts";
import { fmtIqd } from "../../../../src/data/tables/money.ts";
import { isSiteLink } from "../../../../src/data/tables/site-link.ts";
import { telHref } from "../../../../src/kit/tel-href.ts";
import { asWritten } from "../../../../src/kit/text-language.ts";
import { formatDayFull } from "../../../../src/portal/portal-dates.ts";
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
  /** The page is about one subject, and its title names it. */
  hasOneSubject: boolean;
};

/**
 * `html` marks its result as escaped, so one piece can stand inside another without being escaped
 * a second time.
 */
export type Markup = ReturnType<typeof html>;
/**
 * Null makes the page leave the section out together with its heading, so an empty wrapper must
 * not be returned in its place.
 */
type Section = (view: View) => Markup | null;

/** Null when there is nothing to show. */
const each = <Item>(items: Item[], show: (item: Item) => Markup | null): Markup[] | null => {
  // `show` may give null for a single item, which is then dropped. Of two values with one blank,
  // one is left; with both blank the result is null, and the caller draws no list around it.
  const shown = items.map(show).filter((item) => item !== null);
  return shown.length > 0 ? shown : null;
};

/** A text that people typed, so that it is read aloud and set in its own language. */
export const typed = (tag: "h1" | "h2" | "h3" | "p" | "b" | "span", text: string, look = "") => {
  // The direction is left to the browser, which takes it from the text itself, as an English name
  // may stand on an Arabic page. Without a language the attribute is left out. It goes through
  // `raw`, because its quotes would be escaped otherwise.
  const { lang } = asWritten(text);
  return html`<${tag} dir="auto"${lang && raw(` lang="${lang}"`)} class="${look}">${text}</${tag}>`;
};

/**
 * A blank text gives null and not an empty paragraph. `about` and `mission` consist of this alone,
 * so they disappear with their text.
 */
const paragraph = (text: string, look = "") => (text.trim() ? typed("p", text.trim(), `text ${look}`) : null);

/** Names side by side, in the page's order. */
export const row = (names: string[]) =>
  names.filter(Boolean).map((name, index) => html`${index > 0 && " · "}${typed("span", name)}`);

/** The name of a record, one level below the heading that stands above it. */
const heading = ({ hasOneSubject }: View, text: string) => text && typed(hasOneSubject ? "h2" : "h3", text);

/**
 * Without an id there is no picture. The id is encoded so that it stays one part of the path. An
 * empty `alt` tells screen readers to pass over the picture, which suits those that stand beside
 * their name.
 */
export const picture = (mediaId: string | null | undefined, alt = "", look = "") =>
  mediaId
    ? html`<img src="/api/site/media/${encodeURIComponent(mediaId)}" alt="${alt}" class="${look}" loading="lazy">`
    : null;

/**
 * Null for a missing or empty address and for one that `isSiteLink` turns down, so `contact` can
 * filter its links by null.
 */
const link = (address: string | undefined, label: string) =>
  address && isSiteLink(address) ? html`<a href="${address}" rel="noopener noreferrer">${label}</a>` : null;

/**
 * A number that `telHref` makes nothing of is still shown, as plain text. The link is set from
 * left to right, so that the digits keep their order on an Arabic page.
 */
const phoneLink = (phone: string, look = "") => {
  const href = telHref(phone);
  return href ? html`<a href="${href}" dir="ltr" class="${look}">${phone}</a>` : typed("span", phone);
};

/**
 * The pattern allows one @ and no spaces, question marks or ampersands, so nothing can add a
 * subject or other fields to the mail link. What doesn't fit is shown as plain text.
 */
const emailLink = (email: string) =>
  /^[\w.+-]+@[\w.-]+$/.test(email)
    ? html`<a href="mailto:${email}" dir="ltr">${email}</a>`
    : typed("span", email);

/**
 * Not null even for a clinic that has written nothing: the headline falls back to the clinic's
 * name, and the button to book is there regardless. The home page relies on it for its h1.
 */
const hero: Section = ({ brand, say, t, to }) => html`
  ${paragraph(say(brand.taglineAr, brand.taglineEn), "kicker")}
  ${typed("h1", say(brand.heroAr, brand.heroEn) || say(brand.nameAr, brand.nameEn))}
  ${paragraph(say(brand.heroSubAr, brand.heroSubEn), "lead")}
  <a class="button" href="${to("/book")}">${t.pages.book}</a>
  ${picture(brand.heroMediaId, "", "wide")}`;

const stats: Section = ({ brand, say }) => {
  // A number without its value is dropped before it is drawn, whatever its label says.
  const numbers = each(
    brand.stats.filter(({ value }) => value.trim()),
    ({ value, label_ar, label_en }) =>
      html`<li>${typed("b", value)} ${typed("span", say(label_ar, label_en))}</li>`,
  );
  return numbers && html`<ul class="numbers">${numbers}</ul>`;
};

/**
 * The caption serves as the picture's `alt`, or the record's name if there is none. The visible
 * caption is hidden from screen readers, which would read the same words twice.
 */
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

/**
 * The same cards serve the home page and the services' own page. Only where services are the one
 * subject do their pictures follow.
 */
const services: Section = (view) => {
  const { isAr, say, t } = view;
  const cards = each(view.services, (service) => {
    const name = say(service.nameAr, service.nameEn);
    // Null means that the clinic names no price. Zero is a price and is formatted like the others.
    const price = service.priceIqd === null ? t.priceOnRequest : fmtIqd(service.priceIqd, isAr);
    return html`<li data-record="${service.id}">
      ${heading(view, name)}
      ${paragraph(say(service.descAr, service.descEn))}
      <p class="facts">
        ${service.mins > 0 && html`<span>${t.minutes(service.mins)}</span>`}
        <b>${price}</b>
      </p>
      ${view.hasOneSubject && images(view, service.images, name)}
    </li>`;
  });
  return cards && html`<ul class="cards">${cards}</ul>`;
};

type Comment = PublicContent["team"][number]["comments"][number];

/**
 * On the home page the opinion stands apart from the colleague it is about, so their name is
 * passed in and follows the author's. In the team's cards it stays empty, and `row` leaves it out.
 */
const opinion = ({ say, t }: View, comment: Comment, colleague = "") => {
  const { id, authorName, bodyAr, bodyEn, rating } = comment;
  // A rating of 4 gives four full stars and one empty one; without a rating there are none. Above
  // 5 the second `repeat` would get a negative count and throw. Screen readers get the label
  // instead of the single stars.
  const stars = rating && "★".repeat(rating) + "☆".repeat(5 - rating);
  return html`<blockquote data-record="${id}">
    ${stars && html`<span class="stars" role="img" aria-label="${t.outOfFive(rating)}">${stars}</span>`}
    ${paragraph(say(bodyAr, bodyEn))}
    <footer>${row([authorName, colleague])}</footer>
  </blockquote>`;
};

/**
 * The card shows the member's comments whether they are featured or not, unlike `opinions`, which
 * picks the featured ones.
 */
const team: Section = (view) => {
  const { say, t } = view;
  const cards = each(view.team, (member) => {
    // Null and zero both leave the line out.
    const { yearsExperience: years } = member;
    return html`<li data-record="${member.id}">
      ${picture(member.photoMediaId, "", "portrait")}
      ${heading(view, say(member.nameAr, member.nameEn))}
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
  // Flattening loses which member a comment belongs to, so the name is handed over here.
  const featured = view.team.flatMap(({ comments, nameAr, nameEn }) =>
    comments
      .filter((comment) => comment.featured)
      .map((comment) => opinion(view, comment, view.say(nameAr, nameEn))),
  );
  return featured.length > 0 ? html`<div class="cards">${featured}</div>` : null;
};

const gallery: Section = ({ brand }) => {
  // The gallery holds bare ids without captions, so these pictures have an empty `alt`.
  const pictures = each(brand.appGallery, (id) => picture(id));
  return pictures && html`<div class="pictures">${pictures}</div>`;
};

const posts: Section = (view) => {
  const { isAr, say, t } = view;
  // The title is also passed to `images`, as the `alt` of pictures without a caption. A post
  // without a date is shown without that line.
  const cards = each(view.posts, (post) => {
    const title = say(post.titleAr, post.titleEn);
    return html`<li data-record="${post.id}">
      <p class="kicker">${t.kinds[post.kind]}</p>
      ${heading(view, title)}
      ${post.publishedOn && html`<p class="soft">${t.publishedOn(formatDayFull(post.publishedOn, isAr))}</p>`}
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
    // A result may name a service that isn't among those on the site. It is then shown without the
    // service's name.
    const service = view.services.find(({ id }) => id === result.serviceId);
    // Either photo may be missing, and the other still stands with its label. Both have the
    // result's title as `alt`; the label under them tells before from after.
    const photo = (mediaId: string | null, label: string) =>
      mediaId && html`<figure>${picture(mediaId, title)}<figcaption>${label}</figcaption></figure>`;
    return html`<li data-record="${result.id}">
      ${service && paragraph(say(service.nameAr, service.nameEn), "kicker")}
      ${heading(view, title)}
      ${paragraph(say(result.captionAr, result.captionEn))}
      <div class="pair">${photo(result.beforeMediaId, t.before)}${photo(result.afterMediaId, t.after)}</div>
    </li>`;
  });
  return cards && html`<ul class="cards wide-cards">${cards}</ul>`;
};

const about: Section = ({ brand, say }) => paragraph(say(brand.aboutAr, brand.aboutEn), "lead");
const mission: Section = ({ brand, say }) => paragraph(say(brand.missionAr, brand.missionEn));

const values: Section = (view) => {
  const { brand, say } = view;
  // A title or a text is enough for a card. An entry with neither is dropped.
  const cards = each(brand.valuesList, ({ title_ar, title_en, desc_ar, desc_en }) => {
    const [title, text] = [say(title_ar, title_en), say(desc_ar, desc_en)];
    return title || text ? html`<li>${heading(view, title)}${paragraph(text)}</li>` : null;
  });
  return cards && html`<ul class="cards">${cards}</ul>`;
};

/** Only patients have a username for the app. Everybody else books by phone, or however the clinic can be reached. */
const booking: Section = (view) => {
  const { brand, t } = view;
  // `contact` is called just to learn whether there is a way to reach the clinic, which decides
  // the first sentence. The details themselves follow as the page's next section. This part is not
  // null even without them, since patients with a username can still go on to the portal.
  return html`
    <p class="lead">${contact(view) ? t.contactUs : t.empty.contactDetails}</p>
    ${brand.phone && phoneLink(brand.phone, "button")}
    <p>${t.hasUsername}</p>
    <p><a href="/portal">${t.openPortal}</a></p>`;
};

const contact: Section = ({ brand, say, t }) => {
  // An empty phone or email arrives here as "", and this turns it into null. The filter below
  // compares with null alone, so an empty string must not get through.
  const line = (label: string, value: Markup | null | "") =>
    value ? html`<div><dt>${label}</dt><dd>${value}</dd></div>` : null;
  const lines = [
    line(t.address, paragraph(say(brand.addressAr, brand.addressEn))),
    line(t.hours, paragraph(say(brand.hoursAr, brand.hoursEn))),
    line(t.phone, brand.phone && phoneLink(brand.phone)),
    line(t.email, brand.email && emailLink(brand.email)),
  ].filter((shown) => shown !== null);
  // The map comes first, then the social sites in the order of SOCIAL_SITES.
  const links = [
    link(brand.mapUrl, t.map),
    ...SOCIAL_SITES.map((site) => link(brand.socials[site], t.socials[site])),
  ].filter((shown) => shown !== null);
  // `booking` depends on this null too: it means that there is no way to reach the clinic.
  if (lines.length + links.length === 0) return null;
  return html`
    ${lines.length > 0 && html`<dl>${lines}</dl>`}
    ${links.length > 0 && html`<p class="links">${links}</p>`}`;
};

/**
 * The keys are what SITE_PAGES and `headings` refer to, and they are written into the page as
 * `data-site-section`. The order here has no effect, as each page lists its own.
 */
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
