// The scripts that run inside the static pages before their first paint, compiled from the functions that the
// app itself uses later.
import { join } from "node:path";
import { build, type Rolldown } from "vite";

const root = join(import.meta.dirname, "..");

export type BootStamps = Record<
  | "THEME_STAMP"
  | "LANG_STAMP"
  | "START_WATCH"
  | "REACT_TASKS"
  /** Reads the constant `TEXT_FILES`. */
  | "TEXTS_STAMP"
  | "STAFF_THEME_DEFAULT_STAMP"
  | "INTRO_STAMP",
  string
>;

export async function compileBootStamps(): Promise<BootStamps> {
  const call = (file: string, name: string, given = "") =>
    compileInline(`import { ${name} } from "/src/shell/boot/${file}"; ${name}(${given});`);
  const [
    THEME_STAMP,
    LANG_STAMP,
    START_WATCH,
    REACT_TASKS,
    TEXTS_STAMP,
    STAFF_THEME_DEFAULT_STAMP,
    INTRO_STAMP,
  ] = await Promise.all([
    call("theme-mode.ts", "stampTheme"),
    call("language.ts", "stampLanguage"),
    call("page-failed.ts", "watchAppStart"),
    call("react-tasks.ts", "setReactTasks"),
    call("late-texts.ts", "fetchTextsEarly", "TEXT_FILES"),
    call("theme-mode.ts", "stampStaffTheme"),
    call("intro-flag.ts", "stampIntro"),
  ]);
  return {
    THEME_STAMP,
    LANG_STAMP,
    START_WATCH,
    REACT_TASKS,
    TEXTS_STAMP,
    STAFF_THEME_DEFAULT_STAMP,
    INTRO_STAMP,
  };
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
