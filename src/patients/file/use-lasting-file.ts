// The file of a patient who was added without a network is opened under the id that he has on this device. Once the
// server has given him his own, that one takes its place in the address, and the file on the screen stays the same.
import { useEffect, useState } from "react";
import { isPendingId } from "../../data/offline/read-policy.ts";
import { watchServerId } from "../../data/offline/server-id.ts";
import type { Id } from "../../data/records/session.ts";
import { useShellRouter } from "../../shell/routes/router.ts";

/** What tells the file in the address from any other, before and after that. */
export function useLastingFile(id: Id): Id {
  const router = useShellRouter();
  const [renamed, setRenamed] = useState<{ from: Id; to: Id } | null>(null);
  useEffect(() => {
    if (!isPendingId(id)) return;
    return watchServerId(id, (serverId) => {
      setRenamed({ from: id, to: serverId });
      const query = new URLSearchParams(location.search);
      query.set("id", serverId);
      router.replace(`/app/profiles?${query}`);
    });
  }, [id, router]);
  return renamed?.to === id ? renamed.from : id;
}
