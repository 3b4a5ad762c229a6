// The home fills the screen. Only the page between header and navigation scrolls.
import type { ReactNode } from "react";
import type { PatientHeader } from "../../data/records/portal.ts";
import styles from "./HomeFrame.module.css";
import { HomeHeader } from "./HomeHeader.tsx";
import { NavigationBar, type TabKey } from "./NavigationBar.tsx";
import { useBannerHeight } from "./use-banner-height.ts";

type HomeFrameProps = {
  patientLite: PatientHeader | null;
  activeTab: TabKey;
  selectTab: (tab: TabKey) => void;
  unreadAlerts: number;
  onSignOut: () => void;
  isSigningOut: boolean;
  children: ReactNode;
};

/**
 * The account is opened from the header and the other way round is the bar below, but both call
 * the same `selectTab`, so one `activeTab` marks the current page in both.
 */
export function HomeFrame(props: HomeFrameProps) {
  const { patientLite, activeTab, selectTab, unreadAlerts, onSignOut, isSigningOut, children } = props;
  // The banner takes its height from the home: with 48 pixels the home is `100dvh - 48px` high, so
  // the navigation stays on the screen. At 0 the `data-under-banner` attribute is left out
  // altogether, because the value becomes undefined and not false.
  const bannerHeight = useBannerHeight();
  return (
    <div
      className={styles.home}
      style={{ height: `calc(100dvh - ${bannerHeight}px)` }}
      data-under-banner={bannerHeight > 0 || undefined}
      data-screen-label="Patient app home"
    >
      <HomeHeader
        patientLite={patientLite}
        isAccountOpen={activeTab === "account"}
        onOpenAccount={() => selectTab("account")}
        {...{ onSignOut, isSigningOut }}
      />
      {children}
      <NavigationBar {...{ activeTab, unreadAlerts }} onSelect={selectTab} />
    </div>
  );
}
