// The alerts, together with whether this phone gets them as push.
import { type ComponentProps, useEffect, useState } from "react";
import { useOneWrite } from "../../kit/use-one-write.ts";
import {
  currentPushState,
  enableWebPush,
  followWebPush,
  pushFeatureFlagOn,
  reconcilePushSubscription,
} from "../../shell/notify/web-push.ts";
import { AlertsTab } from "../alerts/AlertsTab.tsx";

type TabProps = ComponentProps<typeof AlertsTab>;

export type PortalPushState = TabProps["pushState"];

type AlertsPageProps = Omit<TabProps, "pushBusy" | "pushRefreshKey" | "onEnablePush"> & {
  onPushState: (state: PortalPushState) => void;
};

export function AlertsPage({ onPushState, ...props }: AlertsPageProps) {
  const { busy: pushBusy, run } = useOneWrite();
  const [pushRefreshKey, setPushRefreshKey] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: turning push on may have changed the state
  useEffect(() => {
    if (!pushFeatureFlagOn()) return;
    let isHere = true;
    const tell = (state: PortalPushState) => isHere && onPushState(state);
    void reconcilePushSubscription("portal").then(currentPushState).then(tell);
    const stopFollowing = followWebPush(tell);
    return () => {
      isHere = false;
      stopFollowing();
    };
  }, [onPushState, pushRefreshKey]);

  const enablePush = () =>
    run(async () => {
      const state = await enableWebPush("portal");
      onPushState(state);
      if (state !== "denied") setPushRefreshKey((key) => key + 1);
    });

  return <AlertsTab {...props} {...{ pushBusy, pushRefreshKey }} onEnablePush={enablePush} />;
}
