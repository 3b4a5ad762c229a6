// Makes the built app import its later parts with `src/shell/boot/load-module.ts`, in place of the build tool's helper.
import type { Plugin, ResolveModulePreloadDependenciesFn } from "vite";

const HELPER = "\0vite/preload-helper.js";
const LOADER = "/src/shell/boot/load-module.ts";

export function ownModuleLoader(): Plugin {
  let isInPlace = false;
  return {
    name: "own-module-loader",
    enforce: "pre",
    apply: "build",
    config: () => ({ build: { modulePreload: { polyfill: false, resolveDependencies } } }),
    load(id) {
      if (id !== HELPER) return null;
      isInPlace = true;
      return `export { loadModule as __vitePreload } from "${LOADER}";`;
    },
    buildEnd(error) {
      if (error || isInPlace) return;
      this.error(
        `Vite no longer uses its module ${HELPER.slice(1)}, so the pages would load their later parts without ${LOADER}. Look in Vite for the module that it now wraps around every import(), and name it in scripts/own-module-loader.ts.`,
      );
    },
  };
}

/** The build tool names no files for a module that needs only its own. */
const resolveDependencies: ResolveModulePreloadDependenciesFn = (file, others) => [
  ...new Set([file, ...others]),
];
