// The settings of the pages that the local platform serves.
import { publishedPhonePackage } from "../platform/areas/installed-apps/releases.ts";
import { publicKeyOf } from "../platform/core/web-push.ts";
import { releasesFolderOf } from "../platform/settings.ts";
import { type BuildSettings, WITH_TRIAL_PAGES } from "./build-pages.ts";

/**
 * Only what `publicKeyOf` derives from the key gets into the settings. Both values come after the
 * spread, so they win over the same names in `WITH_TRIAL_PAGES`.
 */
export const pageSettings = (webPushKey: string): BuildSettings => ({
  ...WITH_TRIAL_PAGES,
  VITE_WEB_PUSH_KEY: publicKeyOf(webPushKey),
  VITE_PHONE_PACKAGE: publishedPhonePackage(releasesFolderOf(process.env)),
});
