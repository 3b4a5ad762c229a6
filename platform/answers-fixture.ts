// For tests: keeps the answers that the client's data sources get, and checks that they have the promised types. For
// that, the answers are written into a TypeScript file as values of those types, and the type checker reads it.
import { spawnSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { approveRequestRaw, declineRequestRaw } from "../src/data/api/booking-decisions.ts";
import { readBookingMode, writeBookingMode } from "../src/data/api/booking-mode.ts";
import { createClinicSource } from "../src/data/api/clinic-source.ts";
import { createPortalBooking } from "../src/data/api/portal/booking.ts";
import { createLivePatientPortalData } from "../src/data/api/portal/portal-data.ts";

const sources = {
  staff: {
    ...createClinicSource(),
    readBookingMode,
    writeBookingMode,
    approveRequestRaw,
    declineRequestRaw,
  },
  patient: { ...createLivePatientPortalData(), createPortalBooking },
};

export type Sources = typeof sources;

export function keepAnswers<Who extends keyof Sources>(who: Who) {
  /** As text, by the name of the method. */
  const kept: Record<string, string[]> = {};
  const methods = Object.entries(sources[who]).map(([name, method]) => {
    const answers: string[] = [];
    kept[name] = answers;
    const keeping = async (...args: unknown[]) => {
      const answer = await method(...args);
      answers.push(JSON.stringify(answer) ?? "undefined");
      return answer;
    };
    return [name, keeping];
  });
  return {
    db: Object.fromEntries(methods) as Sources[Who],
    unanswered: () => Object.keys(kept).filter((name) => kept[name]?.length === 0),
    /** What the type checker finds wrong with the answers. */
    faults: () => checkTypes(who, kept),
  };
}

function checkTypes(who: keyof Sources, kept: Record<string, string[]>): string {
  const lines = Object.entries(kept).map(([name, answers]) => `${name}: [\n${answers.join(",\n")}\n],`);
  const text = `
    import type { Sources } from ${JSON.stringify(import.meta.filename)};
    type Source = Sources["${who}"];
    type Answers = { [Name in keyof Source]: Awaited<ReturnType<Source[Name]>>[] };
    export const answers: Answers = {\n${lines.join("\n")}\n};`;
  const root = join(import.meta.dirname, "..");
  const settings = { extends: join(root, "tsconfig.json"), include: [], files: ["answers.ts"] };
  const folder = mkdtempSync(join(root, "node_modules", ".answers-"));
  try {
    writeFileSync(join(folder, "answers.ts"), text);
    writeFileSync(join(folder, "tsconfig.json"), JSON.stringify(settings));
    const checker = join(root, "node_modules/typescript/bin/tsc");
    const { status, stdout } = spawnSync(process.execPath, [checker, "--project", folder], {
      encoding: "utf8",
    });
    return status === 0 ? "" : stdout || "the type checker did not run";
  } finally {
    rmSync(folder, { recursive: true });
  }
}
