// `npm run dev`: the local platform, and the pages served from their sources, reloading as you type.
import { createServer } from "vite";
import { startPlatform } from "../platform/main.ts";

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
