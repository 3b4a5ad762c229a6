// For tests of the brand's editor: a platform with a brand and its draft, which other people change too.
import { expect } from "vitest";
import { isSame } from "../../../data/is-same.ts";
import type { BrandDraft, SiteBrand } from "../../../data/records/site.ts";
import { BRAND_TEXTS } from "../../../data/tables/site-limits.ts";
import { type SiteFixture, siteFixture } from "../parts/site-fixture.tsx";

export type BrandFixture = SiteFixture & { brand: SiteBrand; draft: BrandDraft | null };

const BRAND = {
  ...Object.fromEntries(Object.keys(BRAND_TEXTS).map((name) => [name, ""])),
  ...{ clinicId: "clinic", palette: null, nameEn: "Nakhla Dental", nameAr: "عيادة النخلة", city: "Baghdad" },
  ...{ valuesList: [], stats: [], socials: {}, logoMediaId: null, heroMediaId: null, iconMedia: null },
  ...{ appGallery: [], appGalleryUrls: {} },
} as unknown as SiteBrand;

export function brandFixture(given: Partial<SiteBrand> = {}, draft: BrandDraft | null = null): BrandFixture {
  const site: BrandFixture = Object.assign(siteFixture(), { brand: { ...BRAND, ...given }, draft });

  /** As the platform does, refuses what would replace something that its writer hasn't seen. */
  function isUnseen(body: Record<string, unknown>, present: object): boolean {
    const seen = Object.entries((body.seen ?? {}) as Record<string, unknown[]>);
    return seen.some(([name, known]) => {
      const there = present[name as never] ?? "";
      return ![body[name], ...known].some((value) => isSame(value ?? "", there));
    });
  }
  const refuse = (present: object) => Response.json({ error: "changed_meanwhile", present }, { status: 409 });

  Object.assign(site.answers, {
    "GET /brand": () => site.brand,
    "PATCH /brand": (body: Record<string, unknown>) => {
      const { seen: _, clientRef: _ref, ...fields } = body;
      if (isUnseen(body, site.brand)) return refuse(site.brand);
      site.brand = { ...site.brand, ...fields };
      return site.brand;
    },
    "GET /brand-draft": () => ({ draft: site.draft }),
    "PUT /brand-draft": (body: { draft: BrandDraft }) => {
      const present = { draft: site.draft, app_gallery: site.brand.appGallery, ...site.draft };
      if (isUnseen({ ...body, ...body.draft }, present)) return refuse(present);
      site.draft = body.draft;
      return { draft: site.draft };
    },
    "DELETE /brand-draft": () => {
      site.draft = null;
      return {};
    },
    "POST /brand-publish": () => {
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
  await expect.poll(() => document.querySelector(button)).not.toBeNull();
  const input = document.querySelector(button)?.previousElementSibling as HTMLInputElement;
  const files = new DataTransfer();
  files.items.add(file);
  input.files = files.files;
  input.dispatchEvent(new Event("change", { bubbles: true }));
}
