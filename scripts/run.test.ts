// `run.mjs` in a small project of its own, with an npm that works like the real one: it deletes what is there first.
import { spawnSync } from "node:child_process";
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { expect, onTestFinished, test } from "vitest";

const NPM = `#!/bin/sh
rm -rf node_modules
[ "$NETWORK" = there ] || exit 1
mkdir node_modules
grep -v for-other-machines package-lock.json > node_modules/.package-lock.json
`;

const lockOf = (drawer: string) => `{"packages": {
  "": {"name": "tavrin"},
  "node_modules/for-other-machines": {"version": "1.0.0", "optional": true},
  "node_modules/drawer": {"version": "${drawer}"}
}}`;

test.each([
  ["start", "after a plain `npm ci`", "new", "away", "start ran", "new"],
  ["start", "with older packages", "old", "there", "start ran", "new"],
  ["start", "with older packages", "old", "away", "can't be installed", "old"],
  ["start", "without packages", null, "there", "start ran", "new"],
  ["code", "with older packages", "old", "there", "code ran", "old"],
  ["mail", "with older packages", "old", "there", "mail ran", "old"],
  ["code", "without packages", null, "there", "run `npm start` first", null],
])("%s %s (%s) while the network is %s: %s", (command, _state, before, network, said, after) => {
  const root = mkdtempSync(join(tmpdir(), "tavrin-run-"));
  onTestFinished(() => rmSync(root, { recursive: true }));
  for (const folder of ["bin", "scripts", "node_modules"]) mkdirSync(join(root, folder));
  writeFileSync(join(root, "bin/npm"), NPM, { mode: 0o755 });
  writeFileSync(join(root, `scripts/${command}.ts`), `console.log("${command} ran")`);
  copyFileSync(new URL("run.mjs", import.meta.url), join(root, "scripts/run.mjs"));
  writeFileSync(join(root, "package.json"), "{}");
  writeFileSync(join(root, "package-lock.json"), lockOf("new"));
  const installed = join(root, "node_modules/.package-lock.json");
  if (before) writeFileSync(installed, lockOf(before).replace(/.*for-other-machines.*\n/, ""));
  else rmSync(join(root, "node_modules"), { recursive: true });

  const { stdout, stderr } = spawnSync(process.execPath, [join(root, "scripts/run.mjs"), command], {
    env: { PATH: join(root, "bin") + delimiter + process.env.PATH, NETWORK: network },
    encoding: "utf8",
  });
  expect(stdout + stderr).toContain(said);
  const version = (file: string) =>
    JSON.parse(readFileSync(file, "utf8")).packages["node_modules/drawer"].version;
  expect(existsSync(installed) ? version(installed) : null).toBe(after);
  expect(existsSync(join(root, ".installing"))).toBe(false);
});
