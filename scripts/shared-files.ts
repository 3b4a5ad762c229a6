// Puts the modules that several parts of the app need into a few files. Otherwise the build makes a file for every
// combination of parts that share a module. For the staff home these were thirty, and on a slow line each takes more than
// half a second, six at a time.
import type { Plugin, Rolldown } from "vite";

const ENTRY = "src/pages/main.tsx";
const STAFF_START = "src/shell/auth/StaffStart.tsx";
const SIGN_IN = "src/pages/login.page.tsx";
const WORKSPACE = "src/staff/workspace/gate/ShellStaffGate.tsx";
const STAFF_HOME = "src/pages/home.page.tsx";
const OPERATOR = "src/pages/operator.page.tsx";
const PORTAL = "src/portal/provider/ShellPortalShell.tsx";
const PORTAL_SIGN_IN = "src/pages/portal-login.page.tsx";
const PORTAL_HOME = "src/pages/portal.page.tsx";

/** The parts of the app that need a module as soon as they are there. */
type Users = {
  has: (part: string) => boolean;
  count: number;
  /** How many of them are pages. */
  pages: number;
  /** Whether a page or a later part of the patients' app is among them. */
  arePatients: boolean;
  areStaff: boolean;
};

/** A module goes into the first file that fits. All others stay with the part that needs them. */
const FILES: [name: string, fits: (users: Users) => boolean][] = [
  // every page
  ["main", ({ has }) => has(ENTRY) || (has(WORKSPACE) && has(PORTAL_SIGN_IN))],
  ["main", ({ has, areStaff }) => areStaff && has(PORTAL_SIGN_IN) && !has(PORTAL)],
  // the staff's sign-in and what patients see once they are signed in
  ["late-parts", ({ has, arePatients }) => (has(STAFF_START) || has(SIGN_IN)) && arePatients],
  // the staff's sign-in and all that follows it
  ["staff-start", ({ has }) => has(STAFF_START)],
  // the staff's sign-in and the pages around it
  ["front-door", ({ has, count }) => has(SIGN_IN) && count > 1],
  // the clinic's colours, which the operator's console draws too
  ["site-theme", ({ has }) => has(PORTAL) && has(OPERATOR)],
  // the patients' sign-in and all that follows it
  ["portal", ({ has, count }) => has(PORTAL) || (has(PORTAL_SIGN_IN) && count > 1)],
  ["both-homes", ({ has, areStaff }) => has(PORTAL_HOME) && areStaff],
  // the patients' home and what they need later
  ["patients-home", ({ has, count }) => has(PORTAL_HOME) && count > 1],
  ["both-later", ({ has, arePatients }) => (has(WORKSPACE) || has(STAFF_HOME)) && arePatients],
  // the staff home and all other screens
  ["workspace", ({ has, count }) => has(WORKSPACE) || (has(STAFF_HOME) && count > 1)],
  ["screens", ({ count, pages, arePatients }) => (count > 2 || pages > 1) && !arePatients],
  ["screens-and-portal", ({ areStaff, arePatients }) => areStaff && arePatients],
];

const TRIAL = "src/trial/";
const isPage = (part: string) => part.startsWith("src/pages/");
const isPatients = (part: string) => /^src\/(portal\/|pages\/portal|shell\/images\/)/.test(part);
const isStaff = (part: string) => /^src\/(staff\/|pages\/(?!portal))/.test(part);

export function sharedFiles(): Plugin {
  let root = "";
  let parts = new Map<string, Set<string>>();

  /** All parts of the app that are loaded by themselves, with all modules that each needs at once. */
  function findParts(context: Rolldown.ChunkingContext): typeof parts {
    const found: typeof parts = new Map();
    const names = new Set([ENTRY, WORKSPACE, PORTAL]);
    // Both loops also reach what is added meanwhile.
    for (const name of names) {
      const ids = new Set([root + name]);
      for (const id of ids) {
        const module = context.getModuleInfo(id);
        for (const next of module?.importedIds ?? []) ids.add(next);
        for (const part of module?.dynamicallyImportedIds ?? []) names.add(part.replace(root, ""));
      }
      found.set(name, ids);
    }
    // Nobody waits for the trial pages, and most builds leave them out.
    for (const [name, ids] of found)
      if ([...ids].some((id) => id.startsWith(root + TRIAL))) found.delete(name);
    return found;
  }

  function fileOf(id: string, context: Rolldown.ChunkingContext): string | undefined {
    if (parts.size === 0) parts = findParts(context);
    const users = [...parts].filter(([, ids]) => ids.has(id)).map(([part]) => part);
    const given: Users = {
      has: (part) => users.includes(part),
      count: users.length,
      pages: users.filter(isPage).length,
      arePatients: users.some(isPatients),
      areStaff: users.some(isStaff),
    };
    return FILES.find(([, fits]) => fits(given))?.[0];
  }

  const groups = [{ name: fileOf, debugName: "shared files", includeDependenciesRecursively: false }];
  return {
    name: "shared-files",
    apply: "build",
    config: () => ({ build: { rolldownOptions: { output: { codeSplitting: { groups } } } } }),
    configResolved: (config) => {
      root = `${config.root}/`;
    },
    buildStart: () => parts.clear(),
  };
}
