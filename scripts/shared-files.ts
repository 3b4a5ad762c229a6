// Puts the modules that several parts of the app need at their start into a few files. Otherwise the build makes a file for
// every combination of parts that share a module. For the staff home these were sixty, and a slow phone needs a moment for
// each.
import { join } from "node:path";
import type { Plugin, Rolldown } from "vite";

const WORKSPACE = "src/staff/workspace/gate/ShellStaffGate.tsx";
const PORTAL = "src/portal/provider/ShellPortalShell.tsx";
const PORTAL_HOME = "src/pages/portal.page.tsx";

type SharedFile = {
  name: string;
  /** All of these import the file's modules. */
  neededBy: string[];
  /** This one does too, or loads them later. */
  orLaterBy?: string;
};

/** A module goes into the first file that fits. */
const FILES: SharedFile[] = [
  { name: "main", neededBy: ["src/pages/main.tsx"] },
  { name: "staff-start", neededBy: ["src/shell/auth/StaffStart.tsx"] },
  { name: "staff-start", neededBy: [WORKSPACE, "src/pages/login.page.tsx"] },
  { name: "both-apps", neededBy: [WORKSPACE, "src/pages/portal-login.page.tsx"] },
  { name: "both-homes", neededBy: [WORKSPACE, PORTAL_HOME] },
  { name: "both-later", neededBy: [WORKSPACE], orLaterBy: PORTAL_HOME },
  { name: "workspace", neededBy: [WORKSPACE] },
  { name: "site-theme", neededBy: [PORTAL, "src/pages/operator.page.tsx"] },
  { name: "portal", neededBy: [PORTAL] },
];

export function sharedFiles(): Plugin {
  let root = "";
  const found = new Map<string, Set<string>>();

  /** The module itself and all that it imports. */
  function importsOf(module: string, context: Rolldown.ChunkingContext, withLater = false): Set<string> {
    const key = `${module} ${withLater}`;
    const known = found.get(key);
    if (known) return known;
    const ids = new Set([join(root, module)]);
    // The loop also reaches what is added meanwhile.
    for (const id of ids) {
      const { importedIds = [], dynamicallyImportedIds = [] } = context.getModuleInfo(id) ?? {};
      for (const next of withLater ? [...importedIds, ...dynamicallyImportedIds] : importedIds) ids.add(next);
    }
    found.set(key, ids);
    return ids;
  }

  const fileOf = (id: string, context: Rolldown.ChunkingContext): string | undefined =>
    FILES.find(
      ({ neededBy, orLaterBy }) =>
        neededBy.every((module) => importsOf(module, context).has(id)) &&
        (!orLaterBy || importsOf(orLaterBy, context, true).has(id)),
    )?.name;

  const groups = [{ name: fileOf, debugName: "shared files", includeDependenciesRecursively: false }];
  return {
    name: "shared-files",
    apply: "build",
    config: () => ({ build: { rolldownOptions: { output: { codeSplitting: { groups } } } } }),
    configResolved: (config) => {
      root = config.root;
    },
    buildStart: () => found.clear(),
  };
}
