// Shows visitors what the clinic publishes. These plain pages stand in for a real public site.
import type { Area, Platform } from "../../core/platform.ts";
import { type Call, routesFor } from "../../core/route.ts";
import { effectiveSeat } from "../../identity/people.ts";
import { readToken } from "../../identity/tokens.ts";
import { clinicOfPatient } from "../portal/patient-access.ts";
import { tokenOfCookies } from "../staff/staff-access.ts";
import { clinicOfHost } from "./clinic-addresses.ts";
import { publicContentOf } from "./public-content.ts";
import { SITE_PAGES, sitePage } from "./site-pages/page.ts";

type Visitor = { clinicId: string };

export const sitePages: Area = {
  name: "site-pages",
  routes(app, platform) {
    // Several clinics may share one address. Whoever has signed in sees the site of their own clinic there. The staff's clinic
    // comes first, because the staff app links to these pages.
    const visitors = routesFor(app, platform, (request) => ({
      clinicId:
        clinicOfStaff(platform, request) ??
        clinicOfPatient(platform, request) ??
        clinicOfHost(platform, new URL(request.url)),
    }));
    for (const leaf of Object.keys(SITE_PAGES)) {
      const show = (call: Call<Visitor>) => showPage(call, leaf);
      visitors.get(`/site${leaf}`, show);
      visitors.get(`/site${leaf}/`, show);
    }
  },
};

/** Also when their access has run out: nobody needs one for these pages. */
function clinicOfStaff(platform: Platform, { headers }: Request): string | undefined {
  const claims = readToken(platform, tokenOfCookies(headers.get("cookie") ?? "") ?? "");
  return claims ? effectiveSeat(platform, claims.sub)?.clinicId : undefined;
}

function showPage({ platform, who: { clinicId }, query }: Call<Visitor>, leaf: string): Response {
  // A real site would be edited in place. Here its editors stand in the staff app.
  if (query.get("edit") === "1") {
    return new Response(null, { status: 302, headers: { location: "/app/siteadmin?edit=1" } });
  }
  const site = platform.store.get<{ enDisabled: boolean; korvaleUrl: string | null }>(
    "select enDisabled, korvaleUrl from siteBrands where clinicId = ?",
    clinicId,
  );
  const hasEnglish = !site?.enDisabled;
  const lang = hasEnglish && query.get("lang") === "en" ? "en" : "ar";
  const page = sitePage(leaf, publicContentOf(platform, clinicId), {
    ...{ lang, hasEnglish },
    creditLink: site?.korvaleUrl ?? "/",
  });
  return new Response(String(page), {
    // What was taken off the site must not come back with a copy, and the next person may belong to another clinic.
    headers: { "content-type": "text/html; charset=utf-8", "cache-control": "no-store" },
  });
}
