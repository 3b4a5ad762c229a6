// The home opens before the texts of the other screens are there, so nothing that it can show may use them.
import { existsSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";
import { texts as frame } from "./en.ts";
import { texts as screens } from "./en-screens.ts";

const IMPORT = /^(?:import|export) (?!type )[^;]*?from "(\.[^"]+)"|import\("(\.[^"]+)"\)/gm;

/** All sources that these load, at once or later. */
function sourcesOf(...first: string[]): Map<string, string> {
  const sources = new Map(first.map((file) => [file, ""]));
  for (const file of sources.keys()) {
    const source = readFileSync(file, "utf8");
    sources.set(file, source);
    for (const [, atOnce, later] of source.matchAll(IMPORT)) {
      const next = join(dirname(file), atOnce ?? later ?? "");
      if (/\.tsx?$/.test(next) && existsSync(next) && !sources.has(next)) sources.set(next, "");
    }
  }
  return sources;
}

/** `t.key`, and also `title: "key"` where a text is looked up by its name. */
function textsUsedIn(source: string): string[] {
  const named = /\bkeyof StaffTexts\b|\bt\[/.test(source) ? source.matchAll(/\w: "(\w+)"/g) : [];
  return [...source.matchAll(/\bt\.(\w+)/g), ...named].map(([, key = ""]) => key);
}

test("the frame and the home use only texts that are there from the start", () => {
  const sources = sourcesOf("src/staff/workspace/gate/ShellStaffGate.tsx", "src/pages/home.page.tsx");
  const used = [...sources].flatMap(([file, source]) =>
    file.includes("/dictionary/") ? [] : textsUsedIn(source).map((key) => ({ file, key })),
  );
  expect(used.filter(({ key }) => key in frame).length).toBeGreaterThan(100);
  expect(used.filter(({ key }) => key in screens)).toEqual([]);
});
