import { afterEach, expect, test, vi } from "vitest";
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { whenIdle } from "./when-idle.ts";

afterEach(() => vi.restoreAllMocks());

test("the work waits until running requests are answered, and never runs after it was called off", async () => {
  const answer = Promise.withResolvers<Response>();
  vi.spyOn(globalThis, "fetch").mockReturnValue(answer.promise);
  const asked = apiFetch("/api/staff/session");
  const done: string[] = [];
  whenIdle(() => done.push("first"));
  const callOff = whenIdle(() => done.push("second"));
  await new Promise((resolve) => requestIdleCallback(resolve));
  expect(done).toEqual([]);
  callOff();
  answer.resolve(Response.json({}));
  await asked;
  await expect.poll(() => done).toEqual(["first"]);
});
