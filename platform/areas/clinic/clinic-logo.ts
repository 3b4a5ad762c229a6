// The clinic's logo. It is shown on papers, in the app's header and on the public site.
import type { Area } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { askForUpload, findOwnUpload, sendFile } from "../../core/uploads.ts";
import { reviseBrand } from "../site/brand.ts";
import { logoMediaId, setLogo } from "../site/brand-record.ts";
import { pictureUpload, recordLogo } from "../site/site-media.ts";
import { editor, type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * A logo is set in three calls: POST answers an address and a media id, the client sends the bytes
 * to that address, and PUT with the id makes the picture the logo. Routes without `may: editor`
 * are for reading, which dentists do too.
 */
export const clinicLogo: Area = {
  name: "clinic-logo",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/clinic-logo", logoAddress);
    staff.post(
      "/api/staff/clinic-logo",
      (call) => {
        const { url, key } = askForUpload(call, pictureUpload);
        return { url, mediaId: key };
      },
      { may: editor },
    );
    staff.put(
      "/api/staff/clinic-logo",
      (call) => {
        const { clinicId } = call.who;
        // A repeated call writes nothing and just answers the logo as it is now. `recordLogo`
        // comes before `reviseBrand`, so a picture that it refuses leaves the brand as it was.
        if (!call.isRepeated) {
          const mediaId = recordLogo(platform, clinicId, call.body.mediaId);
          reviseBrand(call, () => setLogo(platform, clinicId, mediaId));
        }
        return logoAddress(call);
      },
      { may: editor },
    );
    staff.delete(
      "/api/staff/clinic-logo",
      (call) => {
        if (!call.isRepeated) reviseBrand(call, () => setLogo(platform, call.who.clinicId, null));
        return logoAddress(call);
      },
      { may: editor },
    );
    staff.get("/api/staff/clinic-logo/:mediaId", sendLogo);
  },
};

/**
 * The media id is part of the address, so a new logo has a new address and a cached copy of the
 * old one is not shown in its place.
 */
function logoAddress({ platform, who }: Call<Staff>): { logoUrl: string | null } {
  const mediaId = logoMediaId(platform, who.clinicId);
  return { logoUrl: mediaId && `/api/staff/clinic-logo/${mediaId}` };
}

/** "stream" is always the present logo, for printed papers. Since it changes, no cache may keep it. */
function sendLogo(call: Call<Staff, "/api/staff/clinic-logo/:mediaId">): Response {
  const { platform, who, path } = call;
  const mediaId = logoMediaId(platform, who.clinicId);
  const isStream = path.mediaId === "stream";
  const isPresent = isStream || path.mediaId === mediaId;
  // Three cases end as not found: no logo is set, the id is not the present one, or the clinic has
  // no such upload. A replaced logo's address therefore stops working.
  const upload = mediaId && isPresent && findOwnUpload(platform, who.clinicId, mediaId);
  if (!upload) throw notFound();
  const image = sendFile(call, upload);
  if (isStream) image.headers.set("cache-control", "no-store");
  return image;
}
