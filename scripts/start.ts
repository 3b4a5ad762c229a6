// `npm start`: builds the pages when something changed and runs the local platform that serves them.
import { startPlatform } from "../platform/main.ts";
import { buildPages, WITH_RECORDS_PAGE } from "./build-pages.ts";

await startPlatform({ pagesFolder: await buildPages(WITH_RECORDS_PAGE) });
