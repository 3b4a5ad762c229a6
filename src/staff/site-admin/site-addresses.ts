// The addresses of the clinic's public site: its pages as a visitor sees them, and where its content is edited.
import type { StaffSession } from "../../data/records/session.ts";
import { publicOrigin } from "../../data/requests/addresses.ts";
import { openExternalUrl } from "../../shell/bridges/phone-shell.ts";

/**
 * The links come out in this order. A `leaf` is added directly to the root, so it starts with a
 * slash, or is empty for the home page.
 */
const PUBLIC_PAGES = [
  { key: "home", leaf: "", labelEn: "Home", labelAr: "الرئيسية" },
  { key: "services", leaf: "/services", labelEn: "Services", labelAr: "الخدمات" },
  { key: "team", leaf: "/team", labelEn: "Team", labelAr: "الفريق" },
  { key: "results", leaf: "/results", labelEn: "Results", labelAr: "النتائج" },
  { key: "updates", leaf: "/updates", labelEn: "Updates", labelAr: "الأخبار" },
  { key: "about", leaf: "/about", labelEn: "About", labelAr: "عن العيادة" },
  { key: "contact", leaf: "/contact", labelEn: "Book", labelAr: "حجز" },
  { key: "contact-details", leaf: "/contact-details", labelEn: "Contact details", labelAr: "تفاصيل التواصل" },
  { key: "book", leaf: "/book", labelEn: "Book", labelAr: "الحجز" },
];

type PageLink = { key: string; labelEn: string; labelAr: string; href: string };
type SiteOfSession = Pick<StaffSession, "siteUrl" | "hostIsTenant">;

const SITE_PATH = "/site";

export function publicPageLinks(
  siteUrl: string | null | undefined,
  { hostIsTenant }: { hostIsTenant: boolean },
): PageLink[] {
  // On the clinic's own host the pages start at the root and `siteUrl` isn't looked at. Elsewhere
  // null, undefined and an empty text all fall back to `/site`.
  const site = hostIsTenant ? location.origin : siteRoot(siteUrl || SITE_PATH);
  return PUBLIC_PAGES.map(({ leaf, ...page }) => ({ ...page, href: site + leaf }));
}

/** Without a slash at its end, so that a page's path can follow. */
function siteRoot(siteUrl: string): string {
  const url = parsed(siteUrl, publicOrigin());
  return url ? url.origin + url.pathname.replace(/\/+$/, "") : SITE_PATH;
}

/**
 * Gives null where `new URL` would throw. Without a base, a relative address counts as unreadable
 * too.
 */
function parsed(address: string, base?: string): URL | null {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
}

export const openSiteInEditMode = (session: SiteOfSession) => openExternalUrl(editModeAddress(session));

export function editModeAddress({ siteUrl, hostIsTenant }: SiteOfSession): string {
  if (hostIsTenant) return `${location.origin}/?edit=1`;
  const site = siteUrl || SITE_PATH;
  // An address within the app is handed back as it stands, query included.
  if (!site.startsWith("http")) return site;
  const url = parsed(site);
  // What can't be parsed is extended as text, with "&" if it already has a query and "?" if not.
  if (!url) return `${site}${site.includes("?") ? "&" : "?"}edit=1`;
  // `host` includes the port. `set` replaces an `edit` that is already there, so `?edit=0&lang=en`
  // becomes `?edit=1&lang=en`.
  if (url.host === location.host) {
    url.searchParams.set("edit", "1");
    return url.href;
  }
  // Nobody is signed in there yet.
  return `${url.origin}/login?next=${encodeURIComponent(`${url.pathname}?edit=1`)}`;
}
