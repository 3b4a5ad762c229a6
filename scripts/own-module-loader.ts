// Makes the built app import its later parts with `src/shell/boot/load-module.ts`, in place of the build tool's helper.
import type { Plugin, ResolveModulePreloadDependenciesFn } from "vite";

const HELPER = "\0vite/preload-helper.js";
const LOADER = "/src/shell/boot/load-module.ts";

export const ownModuleLoader = (): Plugin => ({
  name: "own-module-loader",
  enforce: "pre",
  apply: "build",
  config: () => ({ build: { modulePreload: { polyfill: false, resolveDependencies } } }),
  load: (id) => (id === HELPER ? `export { loadModule as __vitePreload } from "${LOADER}";` : null),
});

/** The build tool names no files for a module that needs only its own. */
const resolveDependencies: ResolveModulePreloadDependenciesFn = (file, others) => [
  ...new Set([file, ...others]),
];
