// `npm start`: builds the pages when something changed and runs the local platform that serves them.
import { publicKeyOf } from "../platform/core/web-push.ts";
import { readPushKey, startPlatform } from "../platform/main.ts";
import { buildPages, WITH_RECORDS_PAGE } from "./build-pages.ts";

const webPushKey = readPushKey();
const pages = { ...WITH_RECORDS_PAGE, VITE_WEB_PUSH_KEY: publicKeyOf(webPushKey) };
await startPlatform({ webPushKey, pagesFolder: await buildPages(pages) });
