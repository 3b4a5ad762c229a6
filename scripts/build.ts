// `npm run build`: the static pages for the build settings in the environment.
import { relative } from "node:path";
import { buildPages } from "./build-pages.ts";

console.log(`The pages are in ${relative(process.cwd(), await buildPages())}`);
