import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { staticPages } from "./scripts/static-pages.ts";

export default defineConfig({
  plugins: [react(), staticPages()],
  build: { target: "es2022", assetsInlineLimit: 0, modulePreload: { polyfill: false } },
});
