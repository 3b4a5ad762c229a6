// `npm run dev`: the local platform, and the pages served from their sources, reloading as you type.
import { createServer } from "vite";
import { startPlatform } from "../platform/main.ts";

// Uploads go through the same address as the pages, because only that one is forwarded.
const { port } = await startPlatform({ pagesFolder: null, uploadAddresses: "api" });
const platform = `http://localhost:${port}`;
const server = await createServer({
  server: {
    proxy: Object.fromEntries(
      ["/api", "/hosted-auth", "/releases", "/__test"].map((path) => [path, { target: platform }]),
    ),
  },
});
await server.listen();
server.printUrls();
