/*
 * Runs the storage helpers against the browser's real storages, then against ones made to fail,
 * where calls must give their fallback values instead of throwing.
 */
import { afterEach, expect, test, vi } from "vitest";
import { deviceStorage, readStoredObject, tabStorage, writeStoredObject } from "./device-storage.ts";

afterEach(() => {
  vi.restoreAllMocks();
  // Must come before the clearing: while `localStorage` is stubbed as undefined, `clear` would
  // throw.
  vi.unstubAllGlobals();
  localStorage.clear();
  sessionStorage.clear();
});

test("the device's storage and the tab's are separate", () => {
  expect(deviceStorage.write("k", "device")).toBe(true);
  expect(tabStorage.write("k", "tab")).toBe(true);
  tabStorage.remove("k");
  expect([deviceStorage.read("k"), tabStorage.read("k")]).toEqual(["device", null]);
});

test("storage that is full or blocked keeps nothing and breaks nothing", () => {
  deviceStorage.write("k", "before");
  // Replaced on the prototype, which both storages share; `getItem` still works, so the old text
  // can be read below.
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  expect(deviceStorage.write("k", "after")).toBe(false);
  expect(writeStoredObject("o", {})).toBe(false);
  expect(deviceStorage.read("k")).toBe("before");

  // as in a browser where storage is switched off
  vi.stubGlobal("localStorage", undefined);
  expect(deviceStorage.write("k", "after")).toBe(false);
  deviceStorage.remove("k");
  expect([deviceStorage.read("k"), readStoredObject("o")]).toEqual([null, {}]);
});

test.each([
  ['{"a":1}', { a: 1 }],
  ["[1]", {}],
  ["null", {}],
  ["no JSON", {}],
])("the stored object %s reads as %j", (stored, read) => {
  deviceStorage.write("o", stored);
  expect(readStoredObject("o")).toEqual(read);
});
