// Vitest's part of what `npm test` prints at its end. Vitest's own file of results lacks errors outside of tests, and tests that
// never ended because their page or process was gone.
import { writeFileSync } from "node:fs";
import type { Reporter, TestCase, TestModule } from "vitest/node";

export type TestSummary = { passed: number; failures: string[] };

type ThrownError = { message: string; stack?: string };

const MOST_LETTERS = 1500;

/** Written to the file that the setting names. */
export const SUMMARY_FILE = "TAVRIN_TEST_SUMMARY";

export default class implements Reporter {
  onTestRunEnd(modules: readonly TestModule[], unhandled: readonly ThrownError[]): void {
    const tests = modules.flatMap(({ children }) => [...children.allTests()]);
    const passed = tests.filter((test) => test.result().state === "passed").length;
    const failures = [
      ...unhandled.map((error) => describe("An error outside of the tests", [error])),
      ...modules.flatMap(moduleFailures),
      ...tests.flatMap(testFailures),
    ];
    const file = process.env[SUMMARY_FILE];
    if (file) writeFileSync(file, JSON.stringify({ passed, failures } satisfies TestSummary));
  }
}

function moduleFailures(module: TestModule): string[] {
  const errors = [module, ...module.children.allSuites()].flatMap((part) => part.errors());
  if (errors.length > 0) return [describe(module.moduleId, errors)];
  return module.state() === "queued" || module.state() === "pending"
    ? [`${module.moduleId} never ended`]
    : [];
}

function testFailures(test: TestCase): string[] {
  const { state, errors } = test.result();
  const name = `${test.module.moduleId} › ${test.fullName}`;
  if (state === "failed") return [describe(name, errors ?? [])];
  return state === "pending" ? [`${name} never ended`] : [];
}

function describe(what: string, errors: readonly ThrownError[]): string {
  const told = errors.map(({ message, stack = "" }) =>
    stack.includes(message) ? stack : `${message}\n${stack}`,
  );
  return `${what}\n  ${told.join("\n").slice(0, MOST_LETTERS)}`;
}
