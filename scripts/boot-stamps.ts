// The scripts that run inside the static pages before their first paint, compiled from the functions that the
// app itself uses later.
import { join } from "node:path";
import { build, type Rolldown } from "vite";

const root = join(import.meta.dirname, "..");

/** The file in `src/shell/boot/` and what is called there. */
const CALLS = {
  THEME_STAMP: ["theme-mode.ts", "stampTheme"],
  LANG_STAMP: ["language.ts", "stampLanguage"],
  START_WATCH: ["page-failed.ts", "watchAppStart"],
  REACT_TASKS: ["react-tasks.ts", "setReactTasks"],
  /** Reads the constant `TEXT_FILES`. */
  TEXTS_STAMP: ["late-texts.ts", "fetchTextsEarly", "TEXT_FILES"],
  STAFF_THEME_DEFAULT_STAMP: ["theme-mode.ts", "stampStaffTheme"],
  INTRO_STAMP: ["intro-flag.ts", "stampIntro"],
};

export type BootStamps = Record<keyof typeof CALLS, string>;

export async function compileBootStamps(): Promise<BootStamps> {
  const stamps = Object.entries(CALLS).map(async ([stamp, [file, name, given = ""]]) => [
    stamp,
    await compileInline(`import { ${name} } from "/src/shell/boot/${file}"; ${name}(${given});`),
  ]);
  return Object.fromEntries(await Promise.all(stamps));
}

/** Bundles a module with what it uses of its imports into one classic script. */
export async function compileInline(source: string): Promise<string> {
  const entry = "\0inline";
  const result = await build({
    configFile: false,
    root,
    logLevel: "warn",
    plugins: [
      {
        name: "inline-script",
        resolveId: (id) => (id === entry ? entry : null),
        load: (id) => (id === entry ? source : null),
      },
    ],
    build: {
      write: false,
      copyPublicDir: false,
      target: "es2022",
      modulePreload: false,
      rolldownOptions: {
        input: entry,
        treeshake: { moduleSideEffects: false },
        output: { format: "iife" },
      },
    },
  });
  const { output } = (Array.isArray(result) ? result[0] : result) as Rolldown.RolldownOutput;
  return output[0].code.trim().replaceAll("</", "<\\/");
}
