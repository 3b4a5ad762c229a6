// How much of the clinic's storage is in use. It stands on the home as an extra, so that it is missing says nothing more.
import { useEffect, useState } from "react";
import { OfflineReadUnavailableError } from "../data/offline/reads/read-signals.ts";
import type { StorageUsage } from "../data/records/media.ts";
import { useStaff } from "../workspace/staff-context.tsx";

/** Null until it is known, and for a receptionist. */
export function useStorageUsage(): StorageUsage | null {
  const { db, role } = useStaff();
  const [usage, setUsage] = useState<StorageUsage | null>(null);
  const mayKnow = role !== "receptionist";
  useEffect(() => {
    if (!mayKnow) return;
    let isHere = true;
    db.getStorageUsage().then(
      (read) => isHere && setUsage(read),
      (error) => console.warn("[HomeVitals] storage usage unavailable —", reasonOf(error)),
    );
    return () => {
      isHere = false;
    };
  }, [db, mayKnow]);
  return mayKnow ? usage : null;
}

function reasonOf(error: unknown): string {
  if (error instanceof OfflineReadUnavailableError) return "offline with no cached copy";
  return error instanceof Error ? error.name : String(error);
}
