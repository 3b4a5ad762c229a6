// `npm start`: builds the pages when something changed and runs the local platform that serves them.
import { publishedPhonePackage } from "../platform/areas/installed-apps/releases.ts";
import { publicKeyOf } from "../platform/core/web-push.ts";
import { readPushKey, startPlatform } from "../platform/main.ts";
import { releasesFolderOf } from "../platform/settings.ts";
import { buildPages, WITH_TRIAL_PAGES } from "./build-pages.ts";

const webPushKey = readPushKey();
const pages = {
  ...WITH_TRIAL_PAGES,
  VITE_WEB_PUSH_KEY: publicKeyOf(webPushKey),
  VITE_PHONE_PACKAGE: publishedPhonePackage(releasesFolderOf(process.env)),
};
await startPlatform({ webPushKey, pagesFolder: await buildPages(pages) });
