// A platform that names its answers by tags doesn't send the same one twice.
import { beforeEach, expect, test, vi } from "vitest";
import { getClinicData } from "../../clinic-data/clinic-data.ts";
import type { Sent } from "../../requests/fetch-fixture.ts";
import { cutNetwork, openDataIn, openPage, server } from "../clinic-fixture.ts";
import { openTab } from "../device/device-fixture.ts";
import { cacheForget, cacheGet, cachePatch } from "../device/stored-cache.ts";
import type { OfflineScope } from "../scope.ts";
import { sampleReadSignals } from "./read-signals.ts";

const db = getClinicData();
/**
 * The tests use this name both as the group and as the key under which the copy of the messages
 * lies.
 */
const GROUP = "getComms";
let scope: OfflineScope;
/** What the clinic has, and how it has answered. */
let messages: { id: string }[];
let statuses: number[];

/** Done while the clinic's answer is on its way. */
let meanwhile: () => unknown;

/**
 * This stands outside the tests and goes on from one to the next, so no test starts at a moment
 * that an earlier one has used.
 */
let now = Date.parse("2025-03-09T08:00:00Z");
const later = () => vi.setSystemTime(++now);

beforeEach(async () => {
  // Only the date is faked. Timers stay real, because `expect.poll` needs them to try again.
  vi.useFakeTimers({ toFake: ["Date"], now });
  scope = await openPage();
  // Another one in each test: the page may still have the last one's.
  messages = [{ id: `${now}` }];
  statuses = [];
  meanwhile = () => {};
  server.answers["GET /comms"] = async ({ headers }: Sent) => {
    // The tag is made of the whole list, so one more message is enough for another tag and a full
    // answer.
    const etag = `W/"${JSON.stringify(messages)}"`;
    const isKnown = headers.get("if-none-match") === etag;
    const answer = isKnown
      ? new Response(null, { status: 304 })
      : Response.json(messages, { headers: { etag } });
    statuses.push(answer.status);
    // The clock moves by one millisecond within each answer, which tells the moment of asking from
    // that of the answer.
    later();
    // The status is settled by now, so what a test does here happens between the clinic's decision
    // and its arrival on the page.
    await meanwhile();
    return answer;
  };
});

const copy = async () => (await cacheGet(scope, GROUP, GROUP))?.value;

test("an unchanged answer isn't sent, opened or sealed again, and counts as the clinic's own of now", async () => {
  const first = await db.getComms();
  // The first answer has to be sealed and stored before the spies are set, or its encryption would
  // count as work of the second read.
  await expect.poll(copy).toEqual(messages);
  const work = (["encrypt", "decrypt"] as const).map((method) => vi.spyOn(crypto.subtle, method));
  const [again, signals] = sampleReadSignals(() => db.getComms());
  // This asks for the very same object, not just an equal one.
  expect(await again).toBe(first);
  expect(signals).toEqual({ transportFailed: false, servedFromCache: false });
  expect(statuses).toEqual([200, 304]);
  // The second read is asked at T+1 and answered at T+2, where `now` stands. The copy takes T+1,
  // the moment of asking, although the answer brought no body.
  await expect.poll(async () => (await cacheGet(scope, GROUP, GROUP))?.ts).toBe(now - 1);
  for (const method of work) {
    expect(method).not.toHaveBeenCalled();
    method.mockRestore();
  }

  messages = [...messages, { id: "a colleague's" }];
  expect(await db.getComms()).toEqual(messages);
  expect(statuses).toEqual([200, 304, 200]);
  await expect.poll(copy).toEqual(messages);
});

// A 304 has no body, so a copy that was lost meanwhile has to come back from what the page still
// knows. A copy that a write has changed must not be overwritten by that.
test.each([
  ["lost", () => cacheForget(scope), () => messages],
  ["changed by a write", () => cachePatch(scope, GROUP, GROUP, () => ["changed"]), () => ["changed"]],
])("the copy is %s while the clinic answers that nothing has changed", async (_, change, left) => {
  const first = await db.getComms();
  await expect.poll(copy).toEqual(messages);
  meanwhile = change;
  // The caller gets the list that the clinic confirmed, in both cases.
  expect(await db.getComms()).toEqual(first);
  expect(statuses).toEqual([200, 304]);
  await expect.poll(copy).toEqual(left());
  // Without a network the next read can only show what was left in the copy.
  cutNetwork();
  expect(await db.getComms()).toEqual(left());
});

test("a page that is opened later asks by the device's copy, unless a write has changed that", async () => {
  const readInTab = async () => {
    const tab = await openTab();
    // The other tab asks through this page's fetch, so its requests are counted in `statuses` too.
    tab.window.fetch = fetch;
    const read = await (await openDataIn(tab)).getComms();
    tab.close();
    return read;
  };
  await db.getComms();
  await expect.poll(copy).toEqual(messages);
  expect(await readInTab()).toEqual(messages);
  await cachePatch(scope, GROUP, GROUP, () => ["changed"]);
  expect(await readInTab()).toEqual(messages);
  // The first tab has the clinic's tag from the copy and gets a 304. After the patch the copy is
  // no longer what that tag names, so the second tab gets the full list.
  expect(statuses).toEqual([200, 304, 200]);
});
