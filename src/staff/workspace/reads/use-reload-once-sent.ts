import { useEffect } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import { watchServerId } from "../../../data/offline/server-id.ts";
import type { Id } from "../../../data/records/session.ts";

/** Reads a list again when a record that waited on this device has reached the clinic: from then on it has another id. */
export function useReloadOnceSent(rows: { id: Id }[], reload: () => Promise<void>): void {
  const waiting = rows.find(({ id }) => isPendingId(id))?.id;
  useEffect(() => (waiting ? watchServerId(waiting, () => void reload()) : undefined), [waiting, reload]);
}
