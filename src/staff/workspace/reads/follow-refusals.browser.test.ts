/*
 * Lets changes wait while the network is cut, then has the clinic take one and refuse the next.
 * `followRefusals` sees only the counts of the queue, and the spy given to `onReloadScreen` shows
 * when it has the screen read again.
 */
import { expect, test, vi } from "vitest";
import { getClinicData } from "../../../data/clinic-data/clinic-data.ts";
import {
  cutNetwork,
  openPage,
  refuse,
  restoreNetwork,
  server,
} from "../../../data/offline/clinic-fixture.ts";
import { setQueueDepth } from "../../../data/offline/sync-status.ts";
import { followRefusals } from "./follow-refusals.ts";
import { onReloadScreen } from "./use-read.ts";

test("the screen is read again when the clinic refuses a change that waited, and not when it takes one", async () => {
  await openPage();
  const db = getClinicData();
  const readAgain = vi.fn(async () => {});
  const ends = [onReloadScreen(readAgain), followRefusals()];
  cutNetwork();
  await db.putTooth("p1", "11", { status: "ok" });
  await restoreNetwork();
  expect(readAgain).not.toHaveBeenCalled();

  cutNetwork();
  await db.putTooth("p1", "11", { status: "problem" });
  server.answers["PUT /patients/p1/teeth/11"] = refuse(422);
  await restoreNetwork();
  expect(readAgain).toHaveBeenCalledOnce();

  // Meanwhile the person may have made another change that waits.
  setQueueDepth(1, 1);
  // The queue stays at 1 while attention grows from 1 to 2. A refusal must count even if the queue
  // doesn't get shorter.
  setQueueDepth(1, 2);
  expect(readAgain).toHaveBeenCalledTimes(2);
  for (const end of ends) end();
});
