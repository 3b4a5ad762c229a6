// For tests of screens: a method of the data source whose first answer gets lost on the way.
import { onTestFinished, vi } from "vitest";
import { json, scriptFetch, status } from "../requests/fetch-fixture.ts";
import { type ClinicData, createClinicSource } from "./clinic-source.ts";

/** `work` is what the clinic does, once, and what it answers. */
export function losingAnswer<Name extends keyof ClinicData>(
  name: Name,
  work: (...args: Parameters<ClinicData[Name]>) => unknown,
): ClinicData[Name] {
  const send = createClinicSource()[name] as (...args: unknown[]) => Promise<unknown>;
  const method = (...args: Parameters<ClinicData[Name]>) => {
    let answer: unknown;
    onTestFinished(() => void vi.unstubAllGlobals());
    scriptFetch(({ method, before }) => {
      if (method === "GET") return status(503);
      if (before > 0) return json(answer);
      answer = work(...args) ?? { ok: true };
      return Promise.reject(new TypeError("Failed to fetch"));
    });
    return send(...args);
  };
  return method as ClinicData[Name];
}
