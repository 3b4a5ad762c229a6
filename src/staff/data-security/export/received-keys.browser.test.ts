/*
 * Follows recovery keys from their arrival until they are kept or forgotten, and checks when
 * closing the page is questioned. The keys lie in one list for the whole module, so they outlast a
 * test, and a later one has to clear what it doesn't want. How a key is taken out of an answer
 * needs no list and is checked by itself.
 */
import { beforeEach, expect, test } from "vitest";
import { renderHook } from "vitest-browser-react";
import { forgetPageMemory, scopeTo } from "../../../data/page-memory.ts";
import type { ExportJob } from "../../../data/records/administration.ts";
import { forgetKey, noteKept, receiveKey, splitAnswer, useReceivedKeys } from "./received-keys.ts";

beforeEach(() => scopeTo("clinic", "owner"));

/** Whether the browser asks somebody who closes the page. */
const asks = () => !dispatchEvent(new Event("beforeunload", { cancelable: true }));

test("the browser asks before a page with a key is closed that nobody has kept yet", () => {
  expect(asks()).toBe(false);
  receiveKey("first", "AAAA");
  receiveKey("second", "BBBB");
  noteKept("first");
  expect(asks()).toBe(true);
  noteKept("second");
  expect(asks()).toBe(false);
});

test("a repeated request replaces its key, and a sign-out forgets all", async () => {
  const { result, act } = await renderHook(useReceivedKeys);
  await act(() => {
    // Both are still in the list from the test before, since keeping a key doesn't remove it.
    for (const id of ["first", "second"]) forgetKey(id);
    receiveKey("job", "old");
    receiveKey("job", "new");
  });
  expect(result.current).toEqual([{ jobId: "job", display: "new", isKept: false }]);
  await act(forgetPageMemory);
  expect(result.current).toEqual([]);
  expect(asks()).toBe(false);
});

test.each([
  [{ recoveryKey: " A ", recovery_key: "B" }, "A"],
  [{ recoveryKey: "  ", recovery_key: "\tB\n" }, "B"],
  [{ recoveryKey: "  ", recovery: { key: "C" } }, "C"],
  [{ recoveryKey: null, recovery: null }, undefined],
])("the key in %o is %s, and is taken out", (answer, key) => {
  const job = { id: "job" } as ExportJob;
  // The first text that isn't blank wins, and is trimmed: " A " gives "A" although "B" is there
  // too.
  expect(splitAnswer({ ...job, ...answer })).toEqual({ job, key });
});
