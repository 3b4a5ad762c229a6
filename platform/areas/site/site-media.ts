// The pictures that editors upload for the public site.

import { MEBIBYTE } from "../../core/file-kinds.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { askForUpload, recordUpload, type UploadRules } from "../../core/uploads.ts";
import { editor, staffRoutes } from "../staff/staff-access.ts";

const pictureUpload: UploadRules = {
  purpose: "site picture",
  types: ["image/jpeg", "image/png", "image/webp"],
  maxBytes: 20 * MEBIBYTE,
};

export const siteMedia: Area = {
  name: "site-media",
  routes(app, platform) {
    staffRoutes(app, platform).post(
      "/api/staff/site-content/media/sign-upload",
      (call) => {
        const { url, key, contentType } = askForUpload(call, pictureUpload);
        return { url, contentType, mediaId: key };
      },
      { may: editor },
    );
  },
};

/** A record names this picture from now on. Answers its id, and refuses one that hasn't arrived. */
export const recordSitePicture = (platform: Platform, clinicId: string, mediaId: unknown): string =>
  recordUpload(platform, clinicId, pictureUpload.purpose, mediaId).key;
