// A patient who was added without a network has an id of this device until the server gives them another. The new id
// then replaces the old one in the address, while the file on the screen stays open.
import { useEffect } from "react";
import { isPendingId } from "../../data/offline/read-policy.ts";
import { firstIdOf, watchServerId } from "../../data/offline/server-id.ts";
import type { Id } from "../../data/records/session.ts";
import { useShellRouter } from "../../shell/routes/router.ts";

/** A React key for the file in the address. It stays the same when the id changes. */
export function useLastingFile(id: Id): Id {
  const router = useShellRouter();
  useEffect(() => {
    if (!isPendingId(id)) return;
    return watchServerId(id, (serverId) => {
      const query = new URLSearchParams(location.search);
      query.set("id", serverId);
      router.replace(`${location.pathname}?${query}`);
    });
  }, [id, router]);
  return firstIdOf(id);
}
