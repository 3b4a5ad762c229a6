// Examinations that staff have hidden for a patient on this device. Their findings stay.
import { useState } from "react";
import { deviceStorage } from "../../../../data/device-storage.ts";
import type { Id } from "../../../../data/records/session.ts";
import { HIDDEN_PREFIX } from "../own-storage.ts";

const keyOf = (patientId: Id) => HIDDEN_PREFIX + patientId;

/**
 * Anything unreadable counts as nothing hidden: a missing entry, broken JSON, or a value that
 * isn't a list. Entries that aren't strings are dropped, so ["ortho", 3] gives ["ortho"].
 */
function readHidden(patientId: Id): string[] {
  try {
    const stored: unknown = JSON.parse(deviceStorage.read(keyOf(patientId)) ?? "[]");
    return Array.isArray(stored) ? stored.filter((instId) => typeof instId === "string") : [];
  } catch {
    return [];
  }
}

/**
 * Storage is read on the first render only, so another patient needs a fresh mount of the
 * component.
 */
export function useHiddenSections(patientId: Id) {
  const [hidden, setHidden] = useState(() => readHidden(patientId));
  function write(next: string[]): void {
    setHidden(next);
    if (next.length > 0) deviceStorage.write(keyOf(patientId), JSON.stringify(next));
    else deviceStorage.remove(keyOf(patientId));
  }
  return {
    hidden,
    // Taking the id out first keeps it from being listed twice.
    hide: (instId: string) => write([...hidden.filter((other) => other !== instId), instId]),
    unhide: (instId: string) => {
      if (hidden.includes(instId)) write(hidden.filter((other) => other !== instId));
    },
  };
}
