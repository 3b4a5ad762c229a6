/*
 * Checks that a screen watching a record made on this device learns the server's id, whichever tab
 * sends the record. Every test starts with one patient added while the network is cut, so the
 * patient has a pending id and its write waits in the queue. Then either this page sends it, or a
 * second tab leaves the traces of having done so.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../clinic-data/clinic-data.ts";
import { addPatientDurable } from "../clinic-data/durable-writes.ts";
import { cutNetwork, joinNetwork, openPage, restoreNetwork, server } from "./clinic-fixture.ts";
import { openTab } from "./device/device-fixture.ts";
import { queueList } from "./device/stored-queue.ts";
import type { OfflineScope } from "./scope.ts";
import { watchServerId } from "./server-id.ts";
import { drain } from "./writes/drain.ts";

let scope: OfflineScope;
let pendingId: string;

beforeEach(async () => {
  scope = await openPage();
  cutNetwork();
  const fields = { fullName: "Ali", mobilePhone: "", sex: "male", dentalConditionCategory: "" } as const;
  const made = await addPatientDurable(getClinicData(), fields);
  pendingId = made.duplicate ? "" : made.patient.id;
  server.answers["POST /patients"] = () => Response.json({ id: "p77" });
});

test("each listener gets the server's id once, when the record has been sent or is known already", async () => {
  const [early, gone, late] = [vi.fn(), vi.fn(), vi.fn()];
  watchServerId(pendingId, early);
  // The second pair of brackets cancels the watch at once, while its first look is still under
  // way.
  watchServerId(pendingId, gone)();
  // Nothing can be sent yet, so a look still finds the pending id and must stay quiet.
  await drain();
  expect(early).not.toHaveBeenCalled();

  await restoreNetwork();
  await expect.poll(() => early.mock.calls).toEqual([["p77"]]);
  // This one comes after the id is known, so the look that `watchServerId` takes at the start has
  // to be enough.
  watchServerId(pendingId, late);
  await expect.poll(() => late.mock.calls).toEqual([["p77"]]);
  await getClinicData().getStaff();
  expect([early.mock.calls.length, gone.mock.calls.length]).toEqual([1, 0]);
});

test("listeners also get the id when another tab has sent the record", async () => {
  const told = vi.fn();
  watchServerId(pendingId, told);
  const tab = await openTab();
  const sent = (await queueList(scope)).map(({ seq }) => seq);
  // Stands for a tab that has sent the record: the queue entry goes and the pair of ids is stored
  // in the same call. This page has seen no answer from the server.
  await tab.queue.queueDelete(scope, sent, { k: "u1.idmap", value: [[pendingId, "p77", 0]] });
  tab.close();

  joinNetwork();
  await drain();
  await expect.poll(() => told.mock.calls).toEqual([["p77"]]);
});
