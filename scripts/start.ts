// `npm start`: builds the pages when something changed and runs the local platform that serves them.
import { readPushKey, startPlatform } from "../platform/main.ts";
import { buildPages } from "./build-pages.ts";
import { keepCode } from "./keep-code.ts";
import { pageSettings } from "./page-settings.ts";

/** `run.mjs` then starts what ran before. */
const NOT_BUILT = 3;

const webPushKey = readPushKey();
const pagesFolder = await buildPages(pageSettings(webPushKey)).catch((error) => {
  console.error(error);
  process.exit(NOT_BUILT);
});
await startPlatform({ webPushKey, pagesFolder });
await keepCode(pagesFolder);
