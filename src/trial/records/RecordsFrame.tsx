// Every role may use the plain page, so it stands outside the workspace's frame, which shows each role only its screens.
import type { ReactNode } from "react";
import { fontTokens, staffThemeTokens } from "../../shell/boot/staff-themes.ts";
import { ShellStaffGate } from "../../staff/workspace/gate/ShellStaffGate.tsx";
import { StaffWorkspaceUnavailable } from "../../staff/workspace/layout/StaffWorkspaceUnavailable.tsx";
import { Toast } from "../../staff/workspace/layout/Toast.tsx";
import { useOfflineScreens } from "../../staff/workspace/screens/use-offline-screens.ts";
import { useShellOffline } from "../../staff/workspace/screens/use-shell-offline.ts";
import { useArrivingStaff } from "../../staff/workspace/staff-context.tsx";

/**
 * The gate gets the layout as a component and the page as its children, so the page is drawn
 * inside PlainLayout.
 */
export const RecordsFrame = ({ children }: { children: ReactNode }) => (
  <ShellStaffGate layout={PlainLayout}>{children}</ShellStaffGate>
);

/**
 * Draws the page only when there is a session, because RecordsPage reads the clinician and the
 * clinic from it at once. The reason for being unavailable and the toasts don't depend on the
 * session.
 */
function PlainLayout({ children }: { children: ReactNode }) {
  const { session, unavailable, palette, lang, isAr } = useArrivingStaff();
  // Called on each render, before any condition, as the rules of hooks require.
  useOfflineScreens(useShellOffline());
  // The tokens are spread first, so the background and the height written here win over a token of
  // the same name.
  const look = {
    ...staffThemeTokens(palette),
    ...fontTokens(lang),
    background: "var(--shell-grad)",
    minHeight: "100dvh",
  };
  return (
    <div style={look} data-app-root="" data-staff-theme={palette}>
      {session && children}
      {unavailable && <StaffWorkspaceUnavailable reason={unavailable} {...{ palette, lang, isAr }} />}
      <Toast />
    </div>
  );
}
