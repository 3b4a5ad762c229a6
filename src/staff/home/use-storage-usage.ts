// How much of the clinic's storage is in use. The home leaves it out when it can't be read.
import { useEffect } from "react";
import { OfflineReadUnavailableError } from "../../data/offline/reads/read-signals.ts";
import type { StorageUsage } from "../../data/records/media.ts";
import { keyOfRead, useRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";

/** Undefined until it is known, and for a receptionist. */
export function useStorageUsage(): StorageUsage | undefined {
  const { db, role } = useStaff();
  const question = role === "receptionist" ? null : keyOfRead("getStorageUsage");
  const { value, failure } = useRead(question, () => db.getStorageUsage());
  useEffect(() => {
    if (failure) console.warn("[HomeVitals] storage usage unavailable —", reasonOf(failure));
  }, [failure]);
  return value;
}

function reasonOf(error: unknown): string {
  if (error instanceof OfflineReadUnavailableError) return "offline with no cached copy";
  return error instanceof Error ? error.name : String(error);
}
