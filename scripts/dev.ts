// `npm run dev`: the local platform, and the pages served from their sources, reloading as you type.
import { createServer } from "vite";
import { readPushKey, startPlatform } from "../platform/main.ts";
import { standInPages } from "../platform/stand-in-pages.ts";
import { pageSettings } from "./page-settings.ts";

/** The beginnings of all addresses that the platform answers by itself. */
const FROM_THE_PLATFORM = [
  ...["/api", "/hosted-auth", "/releases", "/__test"],
  ...["/site", "/portal/manifest.webmanifest", "/portal/touch-icon.png", ...Object.keys(standInPages)],
];

const webPushKey = readPushKey();
Object.assign(process.env, pageSettings(webPushKey));

// Uploads go through the same address as the pages, because only that one is forwarded.
const { url } = await startPlatform({ webPushKey, pagesFolder: null, uploadAddresses: "api" });
const server = await createServer({
  server: { proxy: Object.fromEntries(FROM_THE_PLATFORM.map((path) => [path, { target: url }])) },
});
await server.listen();
console.log("Open the pages at this address, not at the platform's own:");
server.printUrls();
