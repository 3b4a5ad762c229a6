import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { ownModuleLoader } from "./scripts/own-module-loader.ts";
import { sharedFiles } from "./scripts/shared-files.ts";
import { staticPages } from "./scripts/static-pages.ts";

export default defineConfig({
  plugins: [react(), ownModuleLoader(), sharedFiles(), staticPages()],
  // For older versions of React, wouter brings a package that imitates this hook.
  resolve: { alias: { "use-sync-external-store/shim/index.js": "react" } },
  build: {
    target: "es2022",
    assetsInlineLimit: 0,
    // On a slow machine `npm start` would tell the clinic's technician which plugins took long.
    rolldownOptions: { checks: { bundlerTimings: false } },
  },
});
