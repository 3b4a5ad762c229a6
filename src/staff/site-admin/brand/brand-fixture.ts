// For tests of the brand's editor: a platform with a brand and its draft, which other people change too.
import { expect } from "vitest";
import { userEvent } from "vitest/browser";
import type { BrandDraft, SiteBrand } from "../../../data/records/site.ts";
import { BRAND_TEXTS } from "../../../data/tables/site-limits.ts";
import { refusalOf, type SiteFixture, siteFixture } from "../parts/site-fixture.tsx";

export type BrandFixture = SiteFixture & { brand: SiteBrand; draft: BrandDraft | null };

/**
 * Each text starts as "", then a few get values. The cast is needed because the keys come from a
 * table at run time.
 */
const BRAND = {
  ...Object.fromEntries(Object.keys(BRAND_TEXTS).map((name) => [name, ""])),
  ...{ clinicId: "clinic", palette: null, nameEn: "Nakhla Dental", nameAr: "عيادة النخلة", city: "Baghdad" },
  ...{ valuesList: [], stats: [], socials: {}, logoMediaId: null, heroMediaId: null, iconMedia: null },
  ...{ appGallery: [], appGalleryUrls: {} },
} as unknown as SiteBrand;

/**
 * `given` replaces top-level fields whole: a `socials` with one link is all the links there are.
 */
export function brandFixture(given: Partial<SiteBrand> = {}, draft: BrandDraft | null = null): BrandFixture {
  // The answers below read `site.brand` and `site.draft` anew at each request, so a test can
  // assign them in between to play a colleague.
  const site: BrandFixture = Object.assign(siteFixture(), { brand: { ...BRAND, ...given }, draft });

  Object.assign(site.answers, {
    "GET /brand": () => site.brand,
    "PATCH /brand": (body: Record<string, unknown>) => {
      // `seen` and `clientRef` belong to the request and must not end up in the brand. The refusal
      // is still checked against the full body, and before anything is written.
      const { seen: _, clientRef: _ref, ...fields } = body;
      const refusal = refusalOf(body, site.brand);
      if (refusal) return refusal;
      site.brand = { ...site.brand, ...fields };
      return site.brand;
    },
    "GET /brand-draft": () => ({ draft: site.draft }),
    "PUT /brand-draft": (body: { draft: BrandDraft }) => {
      // What a client should have seen, under the names it sends: the whole draft, and the
      // gallery. A staged gallery wins over the published one because the draft is spread last.
      const present = { draft: site.draft, app_gallery: site.brand.appGallery, ...site.draft };
      // Lifts the draft's fields to the top, where `app_gallery` has the same name as in
      // `present`.
      const refusal = refusalOf({ ...body, ...body.draft }, present);
      if (refusal) return refusal;
      site.draft = body.draft;
      return { draft: site.draft };
    },
    "DELETE /brand-draft": () => {
      site.draft = null;
      return {};
    },
    "POST /brand-publish": () => {
      // The default holds only for undefined: with no staged gallery the published one stays,
      // while a staged null becomes an empty gallery in the next line.
      const { app_gallery = site.brand.appGallery } = site.draft ?? {};
      site.brand = { ...site.brand, appGallery: app_gallery ?? [] };
      site.draft = null;
      return { ok: true };
    },
  });
  return site;
}

/** `button`: a selector of the one that opens the picker. */
export async function chooseFile(button: string, file: File): Promise<void> {
  // The button may be drawn only after a read has answered, so it is waited for.
  await expect.poll(() => document.querySelector(button)).not.toBeNull();
  // Relies on the file input standing right before its button in the page.
  await userEvent.upload(document.querySelector(button)?.previousElementSibling as HTMLElement, file);
}
