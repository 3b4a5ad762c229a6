// `npm run dev`: the local platform, and the pages served from their sources, reloading as you type.
import { createServer } from "vite";
import { startPlatform } from "../platform/main.ts";
import { WITH_RECORDS_PAGE } from "./build-pages.ts";

Object.assign(process.env, WITH_RECORDS_PAGE);

// Uploads go through the same address as the pages, because only that one is forwarded.
const { url } = await startPlatform({ pagesFolder: null, uploadAddresses: "api" });
const server = await createServer({
  server: {
    proxy: Object.fromEntries(
      ["/api", "/hosted-auth", "/releases", "/__test"].map((path) => [path, { target: url }]),
    ),
  },
});
await server.listen();
server.printUrls();
