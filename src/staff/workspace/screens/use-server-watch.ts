// Browsers report a network that is back, but neither a server nor a sign-in service. While requests go unanswered, this
// goes on asking, so that the screens can read again.
import { useEffect } from "react";
import { everyWhileVisible } from "../../../kit/use-visible-interval.ts";
import { useSyncStatus } from "../reads/use-sync-status.ts";
import { useStaff } from "../staff-context.tsx";

const ASK_AGAIN_MS = 15_000;

export function useServerWatch(path: string): void {
  const { refreshNotifications } = useStaff();
  const { disputed } = useSyncStatus();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new screen asks at once
  useEffect(() => {
    if (!disputed) return;
    void refreshNotifications();
    return everyWhileVisible(refreshNotifications, ASK_AGAIN_MS);
  }, [disputed, path, refreshNotifications]);
}
