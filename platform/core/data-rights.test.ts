/*
 * Runs the suggested command in a real shell, where a function in place of `sudo` prints each word
 * on its own line and changes nothing.
 */
import { execFileSync } from "node:child_process";
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir, userInfo } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { tellOfRight } from "./data-rights.ts";

test("the command that people copy gives away the data folder itself, whatever its name, and no other folder", () => {
  // The command names the folder with all links resolved, so a temporary folder that is itself
  // reached by a link would spoil the comparison.
  const home = realpathSync(mkdtempSync(join(tmpdir(), "tavrin-rights-")));
  onTestFinished(() => rmSync(home, { recursive: true }));
  const [data, link] = [join(home, `Ali's $HOME "data"`), join(home, "link")];
  mkdirSync(data);
  writeFileSync(join(data, "tavrin.sqlite"), "");
  symlinkSync(data, link);
  for (const named of [data, link]) {
    const [, command = ""] = tellOfRight(named).split("data folder: ");
    const words = execFileSync("sh", ["-c", `sudo() { printf '%s\n' "$@"; }; ${command}`], {
      encoding: "utf8",
    });
    expect(words.trim().split("\n")).toEqual([
      ...["chown", "-R", userInfo().username, data],
      ...["chmod", "-R", "u+rwX", data],
    ]);
  }
  // TAVRIN_DATA=/var is soon written for `var`.
  expect(tellOfRight(home)).toContain("holds nothing of Tavrin's");
  // The folder holds only the oddly named one and the link, neither beginning with "tavrin.", so
  // the answer comes before any command is built.
  expect(tellOfRight(home)).not.toContain("sudo");
});
