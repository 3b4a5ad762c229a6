// `run.mjs` in a small project of its own, with an npm that works like the real one: it deletes what is there first.
import { spawn } from "node:child_process";
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test } from "vitest";

/** With TOGETHER it goes on once two are at work. */
const NPM = `#!/bin/sh
rm -rf node_modules
[ "$NETWORK" = there ] || exit 1
mkdir node_modules || exit 1
if [ "$TOGETHER" ]; then
  touch "$TOGETHER/$$"
  while [ -d "$TOGETHER" ] && [ "$(ls "$TOGETHER" | wc -l)" != 2 ]; do sleep 0.05; done
fi
grep -v for-other-machines package-lock.json > node_modules/.package-lock.json
`;

/**
 * Each package has a line of its own, so that `grep` and the expressions below can drop one and
 * leave valid JSON. The one for "plan9" may be missing from an installation; the one for this
 * platform may not.
 */
const lockOf = (drawer: string) => `{"packages": {
  "": {"name": "tavrin"},
  "node_modules/for-other-machines": {"version": "1.0.0", "optional": true, "os": ["plan9"]},
  "node_modules/for-this-machine": {"version": "1.0.0", "optional": true, "os": ["${process.platform}"]},
  "node_modules/drawer": {"version": "${drawer}"}
}}
`;

/** As npm describes it once it has installed them. */
const OLD = lockOf("old").replace(/.*for-other-machines.*\n/, "");
/**
 * Exactly what the npm above writes for `lockOf("new")`, so the tests can compare whole files.
 */
const NEW = OLD.replace("old", "new");
/**
 * The drawer is up to date here. Only the missing package that suits this machine makes `run.mjs`
 * install.
 */
const WITHOUT_OPTIONAL = NEW.replace(/.*for-this-machine.*\n/, "");

/** `installed`: the account of the packages that are there, or null for none. */
function makeProject(command: string, installed: string | null) {
  const root = mkdtempSync(join(tmpdir(), "tavrin-run-"));
  onTestFinished(() => rmSync(root, { recursive: true }));
  for (const folder of ["bin", "scripts"]) mkdirSync(join(root, folder));
  writeFileSync(join(root, "bin/npm"), NPM, { mode: 0o755 });
  writeFileSync(join(root, `scripts/${command}.ts`), `console.log("${command} ran")`);
  // It takes the folder above its own as the project, so the copy works on this one and not on the
  // real one.
  copyFileSync(new URL("run.mjs", import.meta.url), join(root, "scripts/run.mjs"));
  writeFileSync(join(root, "package.json"), "{}");
  writeFileSync(join(root, "package-lock.json"), lockOf("new"));
  const account = join(root, "node_modules/.package-lock.json");
  if (installed !== null) {
    mkdirSync(join(root, "node_modules"));
    writeFileSync(account, installed);
  }
  return {
    root,
    readInstalled: () => (existsSync(account) ? readFileSync(account, "utf8") : null),
    readLeftovers: () => readdirSync(root).filter((name) => name.startsWith(".installing")),
    async run(env: Record<string, string>): Promise<string> {
      // The project's `bin` comes first, so that `run.mjs` finds the npm above before a real one.
      const path = join(root, "bin") + delimiter + process.env.PATH;
      const child = spawn(process.execPath, [join(root, "scripts/run.mjs"), command], {
        env: { PATH: path, ...env },
      });
      return (await Promise.all([text(child.stdout), text(child.stderr)])).join("");
    },
  };
}

/** Some folders can't be moved, such as those that a container has mounted. */
const FIXED = `
import fs from "node:fs";
import { syncBuiltinESMExports } from "node:module";
fs.renameSync = () => { throw new Error("busy") };
syncBuiltinESMExports();`;

// The first row has no network, and npm would fail: it passes only if npm isn't needed.
// `NEW.slice(0, 99)` is JSON that breaks off, so it counts as no installation. "code" and "mail"
// leave the old packages alone even though the network is there.
test.each([
  ["start", "after a plain `npm ci`", NEW, "away", "start ran", NEW],
  ["start", "with older packages", OLD, "there", "start ran", NEW],
  ["start", "with older packages and no network", OLD, "away", "can't be installed", OLD],
  ["start", "with older packages in a folder that can't be moved", OLD, "there", "start ran", NEW, FIXED],
  ["start", "after `npm ci --omit=optional`", WITHOUT_OPTIONAL, "there", "start ran", NEW],
  ["start", "after npm was interrupted", NEW.slice(0, 99), "there", "start ran", NEW],
  ["start", "without packages", null, "there", "start ran", NEW],
  ["code", "with older packages", OLD, "there", "code ran", OLD],
  ["mail", "with older packages", OLD, "there", "mail ran", OLD],
  ["code", "without packages", null, "there", "run `npm start` first", null],
])("%s %s", async (command, _state, before, network, said, after, first = "") => {
  const { root, run, readInstalled, readLeftovers } = makeProject(command, before);
  writeFileSync(join(root, "first.mjs"), first);
  // Node.js reads `NODE_OPTIONS` in `run.mjs` and again in the script that it starts, so `first`
  // runs before either. With `FIXED` no folder can be renamed, and npm has to install in the
  // project itself.
  const env = { NETWORK: network, NODE_OPTIONS: `--import=${join(root, "first.mjs")}` };
  expect(await run(env)).toContain(said);
  expect(readInstalled()).toBe(after);
  expect(readLeftovers()).toEqual([]);
});

// Only exit code 3 brings back the version before: by then the new packages are in place, and the
// old ones have moved to `dist/running`. Without a network nothing is moved. After code 1
// `run.mjs` just ends.
test.each([
  ["the network is away", OLD, "away", "", "can't be installed", OLD, false],
  ["the pages can't be built", OLD, "there", "process.exit(3)", "can't be built", NEW, true],
  ["the new version fails later", NEW, "there", "process.exit(1)", "", NEW, false],
])("after an update, when %s", async (_what, before, network, start, said, after, hasOldPackages) => {
  const { root, run, readInstalled } = makeProject("start", before);
  const running = join(root, "dist/running");
  mkdirSync(running, { recursive: true });
  writeFileSync(join(running, "start.ts"), 'console.log("ran as before:", process.argv[2])');
  writeFileSync(join(root, "scripts/start.ts"), start);
  const output = await run({ NETWORK: network });
  expect(output).toContain(said);
  // The kept version must also have been handed the reason. Every output contains "", so for the
  // last row this line is what shows that the kept version did not run.
  expect(/ran as before: The .+ can't be /.test(output)).toBe(said !== "");
  expect(readInstalled()).toBe(after);
  // What runs still needs its own.
  expect(existsSync(join(running, "node_modules"))).toBe(hasOldPackages);
});

test.each([
  ["without packages", null],
  ["with older packages", OLD],
])("two commands that are started at once %s both run", async (_state, before) => {
  const { root, run, readInstalled, readLeftovers } = makeProject("start", before);
  const together = join(root, "together");
  mkdirSync(together);
  // Of a process that was killed.
  mkdirSync(join(root, ".installing-99999999"));
  // Each npm waits until both have left a mark in this folder, so the two installations overlap.
  // Otherwise one might be done before the other looks, and that one would have nothing to
  // install.
  const env = { NETWORK: "there", TOGETHER: together };
  for (const said of await Promise.all([run(env), run(env)])) expect(said).toContain("start ran");
  expect(readInstalled()).toBe(NEW);
  // `removeLeftovers` deletes the folder whose number belongs to no running process, but spares
  // that of the other command, which removes its own at the end.
  expect(readLeftovers()).toEqual([]);
});
