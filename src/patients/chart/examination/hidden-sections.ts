// Examinations that staff have hidden for a patient on this device. Their findings stay.
import { useCallback, useState } from "react";
import { deviceStorage } from "../../../data/device-storage.ts";
import type { Id } from "../../../data/records/session.ts";

const keyOf = (patientId: Id) => `dc_sp_off:${patientId}`;

/**
 * Missing, unreadable or non-array content counts as nothing hidden, and entries that aren't
 * strings are dropped: `["ortho", 3]` gives `["ortho"]`.
 */
function readHidden(patientId: Id): string[] {
  try {
    const stored: unknown = JSON.parse(deviceStorage.read(keyOf(patientId)) ?? "[]");
    return Array.isArray(stored) ? stored.filter((instId) => typeof instId === "string") : [];
  } catch {
    return [];
  }
}

export function useHiddenSections(patientId: Id) {
  const [hidden, setHidden] = useState(() => readHidden(patientId));
  const write = useCallback(
    (next: string[]) => {
      setHidden(next);
      deviceStorage.write(keyOf(patientId), JSON.stringify(next));
    },
    [patientId],
  );
  return {
    hidden,
    // Taken out before it is appended, so an id never stands twice: hiding "a" in `["a", "b"]`
    // gives `["b", "a"]`.
    hide: (instId: string) => write([...hidden.filter((other) => other !== instId), instId]),
    unhide: (instId: string) => {
      // An id that isn't hidden causes neither a render nor a write to the device.
      if (hidden.includes(instId)) write(hidden.filter((other) => other !== instId));
    },
  };
}
