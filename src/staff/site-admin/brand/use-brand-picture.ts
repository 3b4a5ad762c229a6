// The clinic's logo or hero image. Each is public as soon as it is uploaded, whatever is being typed into the form.
import { patchSiteBrand } from "../../../data/api/site-content.ts";
import type { SiteBrand } from "../../../data/records/site.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { noteRevised } from "../parts/site-reads.ts";
import { usePictures } from "../parts/use-pictures.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { useWhyNotSaved } from "../parts/use-why-not-saved.ts";

type PictureField = "logoMediaId" | "heroMediaId";

export function useBrandPicture(field: PictureField, stored: SiteBrand, brand: Read<SiteBrand>) {
  const { showToast } = useStaff();
  const whyNotSaved = useWhyNotSaved();
  const t = useSiteTexts();
  const pictures = usePictures();
  const removal = useGuardedWrite();

  async function record(mediaId: string | null): Promise<void> {
    const changes = { [field]: mediaId };
    try {
      const saved = await patchSiteBrand(changes);
      brand.change((before) => saved ?? { ...before, ...changes });
      noteRevised("brand");
    } catch (error) {
      void brand.reload();
      throw error;
    }
  }

  return {
    isSet: stored[field] !== null,
    /** While the screen shows what was uploaded here. */
    preview: pictures.previewOf(stored[field]),
    isUploading: pictures.isUploading(field),
    isRemoving: removal.busy,
    /** `then` is what else follows from a new picture. */
    upload: (file: File, then?: () => Promise<unknown>) =>
      pictures.upload(field, file, async (mediaId) => {
        await record(mediaId);
        await then?.();
      }),
    async remove(): Promise<void> {
      const isRemoved = await removal.save(() => record(null), whyNotSaved);
      if (isRemoved) showToast(t.webSaved);
    },
  };
}
