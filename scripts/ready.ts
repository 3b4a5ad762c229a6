// `npm run ready`: installs and builds what the next `npm start` needs, while Tavrin may be running. So it doesn't take the data
// folder, and reads only the key in it.
import { keptPushKey } from "../platform/core/web-push.ts";
import { dataFolderOf } from "../platform/settings.ts";
import { buildPages } from "./build-pages.ts";
import { pageSettings } from "./page-settings.ts";

await buildPages(pageSettings(keptPushKey(dataFolderOf(process.env))));
console.log("The next start takes only some seconds.");
