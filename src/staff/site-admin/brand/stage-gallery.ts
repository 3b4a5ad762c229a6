// The app gallery goes public with the brand's other staged changes, so each change of it is written into the draft. That is
// replaced whole: other tabs and other clients may have staged more, and nothing of theirs may get lost.
import { getBrandDraft, getSiteBrand, putBrandDraft } from "../../../data/api/site-content.ts";
import type { Id } from "../../../data/records/session.ts";
import type { BrandDraft, SiteBrand } from "../../../data/records/site.ts";
import { codeOf } from "../../../data/requests/request-errors.ts";

/** The staged gallery, or the published one while none is staged. */
export function galleryOf({ appGallery }: SiteBrand, draft: BrandDraft | null): Id[] {
  const staged = draft?.app_gallery;
  return staged === undefined ? appGallery : (staged ?? []);
}

/** Done again when others have staged more, it must change nothing more. */
export type GalleryChange = (gallery: Id[]) => Id[];

const TRIES = 3;

/** Reads what there is, changes the gallery in it and stages that. Answers the new draft. */
export async function stageGallery(change: GalleryChange, tries = TRIES): Promise<BrandDraft> {
  const [brand, answer] = await Promise.all([getSiteBrand(), getBrandDraft()]);
  if (!brand || !answer) throw new Error("GET /brand-draft → no answer");
  const gallery = galleryOf(brand, answer.draft);
  const draft = { ...answer.draft, app_gallery: change(gallery) };
  try {
    await putBrandDraft(draft, { draft: [answer.draft], app_gallery: [gallery] });
    return draft;
  } catch (error) {
    if (tries > 1 && codeOf(error) === "changed_meanwhile") return stageGallery(change, tries - 1);
    throw error;
  }
}
