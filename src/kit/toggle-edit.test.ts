/*
 * Lists the calls that each mix of open and changed leads to.
 */
import { expect, test } from "vitest";
import { toggleEdit } from "./toggle-edit.ts";

test.each([
  [false, false, ["open"]],
  [false, true, ["open"]],
  [true, false, ["close"]],
  [true, true, ["close", "notifyDiscarded"]],
])("open already %s, with changes %s: %j", (alreadyOpen, dirty, expected) => {
  // One list for the three callbacks, so their order counts too: close comes before
  // notifyDiscarded.
  const done: string[] = [];
  const noting = (name: string) => () => void done.push(name);
  toggleEdit({
    alreadyOpen,
    dirty,
    close: noting("close"),
    open: noting("open"),
    notifyDiscarded: noting("notifyDiscarded"),
  });
  expect(done).toEqual(expected);
});
