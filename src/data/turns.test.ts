/*
 * Drives createTurns with promises that are settled by hand, so that each test decides when a turn
 * is given back. One test follows the queue through a failed read and an unwanted one; the other
 * changes the session while the only turn is taken.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cookieOf, sessionFixture } from "./requests/session-fixture.ts";
import { createTurns } from "./turns.ts";

test("reads begin in order, two at a time, and those that nobody wants any more never begin", async () => {
  const inTurn = createTurns(2);
  const begun: string[] = [];
  const unwanted = new Set<string>();
  const answers = new Map<string, PromiseWithResolvers<string>>();
  const reads = ["a", "b", "c", "d", "e"].map((name) => {
    const read = inTurn(
      () => !unwanted.has(name),
      () => {
        begun.push(name);
        const answer = Promise.withResolvers<string>();
        answers.set(name, answer);
        return answer.promise;
      },
    );
    // Caught right away, so that a read which fails before the test awaits it is no unhandled
    // rejection.
    return read.catch((error: Error) => error.message);
  });
  expect(begun).toEqual(["a", "b"]);

  // This has to come before b fails: b's turn passes to c, which finds itself unwanted, fails
  // without beginning, and hands the turn on to d.
  unwanted.add("c");
  answers.get("b")?.reject(new Error("no network"));
  expect(await reads[1]).toBe("no network");
  expect(await reads[2]).toMatch("Nobody wants");
  await expect.poll(() => begun).toEqual(["a", "b", "d"]);

  answers.get("a")?.resolve("A");
  expect(await reads[0]).toBe("A");
  await expect.poll(() => begun).toEqual(["a", "b", "d", "e"]);
});

test("after a new sign-in nothing waits for the reads of the session before, which may never end", async () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  const signIn = (name: string) => vi.stubGlobal("document", { cookie: cookieOf(sessionFixture(name)) });
  const inTurn = createTurns(1);
  const read = (answer: Promise<string>) =>
    inTurn(
      () => true,
      () => answer,
    );
  signIn("first");
  const late = Promise.withResolvers<string>();
  const before = read(late.promise);
  signIn("second");
  // The read before still holds the single turn, so this one can only begin because the new
  // session has turns of its own.
  expect(await read(Promise.resolve("now"))).toBe("now");
  late.resolve("late");
  expect(await before).toBe("late");
});
