// The alerts, together with whether this phone gets them as push.
import { type ComponentProps, useEffect } from "react";
import {
  currentPushState,
  followWebPush,
  pushFeatureFlagOn,
  reconcilePushSubscription,
} from "../../shell/notify/web-push.ts";
import { AlertsTab } from "../alerts/AlertsTab.tsx";

type TabProps = ComponentProps<typeof AlertsTab>;

export type PortalPushState = TabProps["pushState"];

type AlertsPageProps = TabProps & { onPushState: (state: PortalPushState) => void };

/**
 * The effect depends on `onPushState`, so the caller should pass a stable function: a new one at
 * each render would reconcile and follow again each time.
 */
export function AlertsPage({ onPushState, ...props }: AlertsPageProps) {
  useEffect(() => {
    if (!pushFeatureFlagOn()) return;
    // The promise can't be cancelled. An answer that comes after the cleanup is dropped by this
    // flag.
    let isHere = true;
    const tell = (state: PortalPushState) => isHere && onPushState(state);
    // The state is read only after reconciling has finished, so that it reflects the result.
    void reconcilePushSubscription("portal").then(currentPushState).then(tell);
    const stopFollowing = followWebPush(tell);
    return () => {
      isHere = false;
      stopFollowing();
    };
  }, [onPushState]);

  return <AlertsTab {...props} />;
}
