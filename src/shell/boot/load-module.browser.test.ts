/*
 * Drives the queue of `loadModule` with a fake `fetch` whose answers the test releases by hand. It
 * first fills the places for files fetched ahead, then opens a screen while they are taken, and at
 * last lets everything arrive to see that the queue empties.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { loadModule } from "./load-module.ts";
import { whenIdle } from "./when-idle.ts";

// A busy browser is idle only after seconds.
beforeEach(() => {
  vi.spyOn(window, "requestIdleCallback").mockImplementation((run) =>
    Number(setTimeout(run, 0, { didTimeout: false, timeRemaining: () => 50 })),
  );
});

test("what somebody opens is fetched at once, before all that is only fetched ahead", async () => {
  // A Map keeps the order in which keys were added, so its keys show the order of the requests.
  const asked = new Map<string, (answer: Response) => void>();
  vi.spyOn(globalThis, "fetch").mockImplementation((address) => {
    const answer = Promise.withResolvers<Response>();
    asked.set(new URL(String(address)).pathname.slice(1), answer.resolve);
    return answer.promise;
  });
  const arrive = (file: string) => asked.get(file)?.(new Response("code"));
  const ahead = Array.from({ length: 20 }, (_, number) => `ahead-${number}.js`);
  const firstThree = ahead.slice(0, 3);
  const fetchedAhead = vi.fn();
  whenIdle(() => void loadModule(async () => {}, ahead).then(fetchedAhead));
  await expect.poll(() => [...asked.keys()]).toEqual(firstThree);

  // One of its files waits for its turn, and the other is new.
  const opened = loadModule(async () => "screen", ["ahead-19.js", "screen.js"]);
  // Opened files ignore the limit of three: five are under way now. When three of them arrive, two
  // are left, and "ahead-3.js" can begin.
  await expect.poll(() => [...asked.keys()]).toEqual([...firstThree, "ahead-19.js", "screen.js"]);
  arrive("ahead-0.js");
  arrive("ahead-19.js");
  arrive("screen.js");
  expect(await opened).toBe("screen");

  // Two of these files have arrived already. Resolving their promises again changes nothing.
  for (const file of ahead) {
    await expect.poll(() => asked.has(file)).toBe(true);
    arrive(file);
  }
  await expect.poll(() => fetchedAhead.mock.calls.length).toBe(1);
  // Twenty files ahead and "screen.js": both loads needed "ahead-19.js", but it was fetched once.
  expect(asked.size).toBe(21);
});
