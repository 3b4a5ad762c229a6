/*
 * Checks that `whenIdle` holds work back while requests made through the app's own clients are
 * running. `fetch` is replaced by promises that the tests resolve themselves, and the faked clock
 * decides when the idle wait ends.
 */
import { afterEach, expect, test, vi } from "vitest";
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { whenIdle } from "./when-idle.ts";

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test("the work waits until running requests are answered, and never runs after it was called off", async () => {
  vi.useFakeTimers();
  const answer = Promise.withResolvers<Response>();
  vi.spyOn(globalThis, "fetch").mockReturnValue(answer.promise);
  const asked = apiFetch("/api/staff/session");
  const done: string[] = [];
  whenIdle(() => done.push("first"));
  const callOff = whenIdle(() => done.push("second"));
  // Longer than an idle processor is waited for.
  await vi.advanceTimersByTimeAsync(4000);
  expect(done).toEqual([]);
  // By now the idle wait of 3000 ms is over and the work waits only for the request, so calling
  // off has to count even this late.
  callOff();
  answer.resolve(Response.json({}));
  await asked;
  await expect.poll(() => done).toEqual(["first"]);
});

test("a page that opens asks the sign-in service and then the clinic, and the work waits for both", async () => {
  vi.useFakeTimers();
  const fetch = vi.spyOn(globalThis, "fetch");
  const run = vi.fn();
  // Functions, so that the second request starts only after the first is answered.
  const requests = [
    () => getBackendClient().signInWithPassword("sara@clinic.example", "Garden 12"),
    () => apiFetch("/api/staff/session"),
  ];
  whenIdle(run);
  for (const ask of requests) {
    const answer = Promise.withResolvers<Response>();
    fetch.mockReturnValue(answer.promise);
    const asked = ask();
    // Longer than an idle processor is waited for.
    await vi.advanceTimersByTimeAsync(4000);
    answer.resolve(Response.json({}));
    await asked;
    await vi.advanceTimersByTimeAsync(200);
    expect(run).not.toHaveBeenCalled();
  }
  // About 8600 ms have passed by the end, less than the 10,000 of `LATEST_MS`: the work runs
  // because the requests are done, not because time is up.
  await vi.advanceTimersByTimeAsync(200);
  expect(run).toHaveBeenCalledOnce();
});
