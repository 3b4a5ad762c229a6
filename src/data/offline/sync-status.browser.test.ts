/*
 * Checks how the browser's network flag and the outcome of the last request combine into the
 * snapshot, and when listeners hear of it. The module keeps its state between tests, so each one
 * starts from an "online" event, which clears the last verdict.
 */
import { beforeEach, expect, test, vi } from "vitest";
import * as status from "./sync-status.ts";

const network = vi.spyOn(navigator, "onLine", "get");
status.wireConnectivityEvents();

beforeEach(() => {
  // Only `Date` is faked, so real timers keep running. The network flag must be true before the
  // event below, because `publish` reads it at once.
  vi.useFakeTimers({ toFake: ["Date"], now: 1000 });
  network.mockReturnValue(true);
  dispatchEvent(new Event("online"));
});

// Without a network the page is offline whatever the last request did, and nothing is disputed. A
// dispute needs a network and a failed request.
test.each<["network" | "no network", "an answer" | "no answer" | "nothing", string, boolean]>([
  ["network", "nothing", "online", false],
  ["network", "an answer", "online", false],
  ["network", "no answer", "offline", true],
  ["no network", "nothing", "offline", false],
  ["no network", "an answer", "offline", false],
  ["no network", "no answer", "offline", false],
])("with %s, after %s, the page is %s, and disputed: %s", (flag, request, connectivity, disputed) => {
  network.mockReturnValue(flag === "network");
  if (request === "an answer") status.markReachable();
  if (request === "no answer") status.markUnreachable();
  // Changes no verdict, but makes the module read the network flag again, which the rows with
  // "nothing" depend on.
  status.pulseQueued();
  expect(status.getSyncSnapshot()).toMatchObject({ connectivity, disputed });
});

test("a failure counts until the server answers or the browser's network comes back", () => {
  status.markUnreachable();
  dispatchEvent(new Event("online"));
  expect(status.getSyncSnapshot().connectivity).toBe("online");

  // The flag still says that there is a network, so this "offline" comes from the event's verdict.
  dispatchEvent(new Event("offline"));
  expect(status.getSyncSnapshot().connectivity).toBe("offline");
  status.markReachable();
  // The second answer at 2000 follows no failure, so the time stays 1000. `markSynced` sets it in
  // any case.
  vi.setSystemTime(2000);
  status.markReachable();
  expect(status.getSyncSnapshot()).toMatchObject({ connectivity: "online", lastSyncAt: 1000 });
  status.markSynced();
  expect(status.getSyncSnapshot().lastSyncAt).toBe(2000);
});

test("each screen is told of every change once, even when another screen's listener fails", () => {
  const heard: number[] = [];
  const listener = () => void heard.push(status.getSyncSnapshot().queued);
  status.subscribeSync(() => {
    throw new Error("a broken screen");
  });
  // The listeners are a set, so the same function added twice is called once, and one `leave`
  // removes it.
  const leave = status.subscribeSync(listener);
  status.subscribeSync(listener);

  status.setQueueDepth(2, 1);
  const before = status.getSyncSnapshot();
  status.setQueueDepth(2, 1);
  status.setSyncing(false);
  expect(status.getSyncSnapshot()).toBe(before);
  leave();
  status.setQueueDepth(3, 1);
  expect(heard).toEqual([2]);
});
