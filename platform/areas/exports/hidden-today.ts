// What visitors of the public site don't see today stays hidden after a restore: staff may have taken it off because somebody
// asked them to. What isn't here at all, as on a new machine, comes back as it was. Patients' photos have a stricter rule, see
// `stays-as-today.ts`.
import { changesOf } from "../../../src/data/is-same.ts";
import type { Platform } from "../../core/platform.ts";
import { findUpload, type Upload } from "../../core/uploads.ts";
import { keepBrandVersion } from "../site/brand.ts";
import { changeBrandTexts, siteBrandOf } from "../site/brand-record.ts";
import { keepVersions } from "../site/content.ts";
import { contentKinds } from "../site/content-kinds.ts";
import { type Content, contentOf } from "../site/content-records.ts";
import { galleryOf } from "../site/galleries.ts";
import type { Staff } from "../staff/staff-access.ts";

type Switches = { siteVisible?: boolean; published?: boolean; featured?: boolean; archived?: boolean };
type Item = { id: string; photoMediaId?: string | null } & Switches;

const { services, posts, team, comments } = contentKinds;
const KINDS = [services, posts, team, comments];

/** Answers a function that hides it again. */
export function rememberHidden(platform: Platform, who: Staff): () => void {
  const { store } = platform;
  const { clinicId } = who;
  const itemsIn = (table: keyof Content) => contentOf(platform, clinicId, table) as Item[];
  const byId = (table: keyof Content) => new Map(itemsIn(table).map((item) => [item.id, item]));
  const items = new Map(KINDS.map(({ table }) => [table, byId(table)]));
  const images = byId("siteImages");
  const brand = siteBrandOf(platform, clinicId);
  const uploads = store.all<Upload>("select * from uploads where clinicId = ?", clinicId);
  const files = new Map(uploads.map((upload) => [upload.key, upload]));

  /** Where another photo has taken the place of this one, or none, that stays so. */
  const photoFor = (back: string | null = null, today: string | null = null): string | null => {
    if (!back || back === today || !files.has(back)) return back;
    const file = files.get(today ?? "");
    if (file && !findUpload(platform, file.key)) store.insert("uploads", file);
    return today;
  };

  return () => {
    for (const kind of KINDS) {
      for (const back of itemsIn(kind.table)) {
        const today = items.get(kind.table)?.get(back.id);
        if (!today) continue;
        keepVersions({ platform, who }, kind, back.id, () => {
          const photo = "photoMediaId" in back && {
            photoMediaId: photoFor(back.photoMediaId, today.photoMediaId),
          };
          store.update(kind.table, back.id, changesOf(back, { ...hidden(today), ...photo }));
          for (const { id } of galleryOf(platform, back.id)) {
            if (images.get(id)?.archived) store.update("siteImages", id, { archived: true });
          }
        });
      }
    }
    keepBrandVersion({ platform, who }, () => {
      const back = siteBrandOf(platform, clinicId);
      const isShown = (id: string) => brand.appGallery.includes(id) || !files.has(id);
      const photos = {
        heroMediaId: photoFor(back.heroMediaId, brand.heroMediaId),
        appGallery: back.appGallery.filter(isShown),
      };
      const changes = changesOf(back, photos);
      if (Object.keys(changes).length > 0) changeBrandTexts(platform, clinicId, changes);
    });
  };
}

/** The switches by which nobody sees the record. */
const hidden = ({ siteVisible, published, featured, archived }: Switches): Switches => ({
  ...(siteVisible === false && { siteVisible }),
  ...(published === false && { published }),
  ...(featured === false && { featured }),
  ...(archived && { archived }),
});
