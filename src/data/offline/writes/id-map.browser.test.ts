/*
 * Checks with a second tab that ids learned in both can be looked up afterwards.
 */
import { expect, test } from "vitest";
import { openPage } from "../clinic-fixture.ts";
import { openTab } from "../device/device-fixture.ts";
import { __resetIdMapMemo, learnServerIds, newPendingId, toServerIds } from "./id-map.ts";

test("ids that two tabs learn are all kept", async () => {
  const scope = await openPage();
  const [one, other] = [newPendingId(), newPendingId()];
  // Fills this page's memo before the other tab learns its id, so the memo lacks it.
  await toServerIds(scope, [one]);
  const tab = await openTab();
  const address = new URL("./id-map.ts", import.meta.url).href;
  const there = await tab.window.eval(`import(${JSON.stringify(address)})`);
  await there.learnServerIds(scope, [[one, "1"]]);
  await learnServerIds(scope, [[other, "2"]]);
  tab.close();
  // Without the memo, the lookup must read the device's rows.
  __resetIdMapMemo();
  expect(await toServerIds(scope, [one, other])).toEqual(["1", "2"]);
});
