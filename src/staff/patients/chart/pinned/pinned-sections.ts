// The sections that stand in the strip above the tabs, in their order, and where the strip is. Both belong to the device.
import { useState } from "react";
import { deviceStorage } from "../../../../data/device-storage.ts";

const SECTIONS = "dc_featured";
const PLACE = "dc_featured_pos";
/**
 * Written to the device on the first read, when nothing is stored yet.
 */
const AT_FIRST = ["visits", "mx", "summary"];

/**
 * Null means that nobody has chosen yet, which differs from a stored empty list: that one stays
 * empty. Text that isn't JSON, or isn't a list, gives no pins, and entries that aren't strings are
 * dropped.
 */
function readPinned(): string[] {
  const stored = deviceStorage.read(SECTIONS);
  if (stored === null) {
    deviceStorage.write(SECTIONS, JSON.stringify(AT_FIRST));
    return AT_FIRST;
  }
  try {
    const keys: unknown = JSON.parse(stored);
    return Array.isArray(keys) ? keys.filter((key) => typeof key === "string") : [];
  } catch {
    return [];
  }
}

export type PinnedSections = ReturnType<typeof usePinnedSections>;

export function usePinnedSections() {
  const [pinned, setPinned] = useState(readPinned);
  const [pos, setPos] = useState<"top" | "bottom">(() =>
    deviceStorage.read(PLACE) === "bottom" ? "bottom" : "top",
  );
  return {
    pinned,
    toggle(key: string) {
      // A newly pinned section goes to the end, so unpinning and pinning again changes its place
      // in the order.
      const next = pinned.includes(key) ? pinned.filter((other) => other !== key) : [...pinned, key];
      setPinned(next);
      deviceStorage.write(SECTIONS, JSON.stringify(next));
    },
    pos,
    togglePos() {
      const next = pos === "top" ? "bottom" : "top";
      setPos(next);
      deviceStorage.write(PLACE, next);
    },
  };
}
