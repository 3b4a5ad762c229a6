// What is staged of the brand and isn't public yet: publishes it, or drops it.
import { sendSiteContent } from "../../../data/api/site-content.ts";
import type { BrandDraft, SiteBrand } from "../../../data/records/site.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { noteRevised, useSiteRead } from "../parts/site-reads.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { useWhyNotSaved } from "../parts/use-why-not-saved.ts";
import { galleryOf } from "./stage-gallery.ts";

export type StagedBrand = { draft: BrandDraft | null };

export function useBrandDraft(brand: Read<SiteBrand>) {
  const { showToast, refreshSession } = useStaff();
  const whyNotSaved = useWhyNotSaved();
  const t = useSiteTexts();
  const read = useSiteRead<StagedBrand>("/brand-draft");
  const { busy, save } = useGuardedWrite();
  const draft = read.value?.draft ?? null;

  /** Answers whether it was done. `show` changes what is known of the brand. */
  async function end(work: () => Promise<unknown>, told: string, show: (brand: SiteBrand) => SiteBrand) {
    const isDone = await save(work, (error) => whyNotSaved(error, t.wbDraftFailed));
    // Another client may have staged the clinic's name too.
    void refreshSession();
    if (isDone) {
      brand.change(show);
      read.change(() => ({ draft: null }));
      showToast(told);
      noteRevised("brand");
    } else {
      // Perhaps only the answer was lost.
      void brand.reload();
      void read.reload();
    }
    return isDone;
  }

  async function sendPublish(): Promise<void> {
    const answer = await sendSiteContent<{ ok?: boolean }>("POST", "/brand-publish");
    if (answer?.ok !== true) throw new Error("POST /brand-publish → 409");
  }

  return {
    read,
    isStaged: Object.keys(draft ?? {}).length > 0,
    busy,
    publish: () =>
      end(sendPublish, t.wbDraftPublished, (before) => ({ ...before, appGallery: galleryOf(before, draft) })),
    discard: () =>
      end(
        () => sendSiteContent("DELETE", "/brand-draft"),
        t.wbDraftDiscarded,
        (before) => before,
      ),
  };
}
