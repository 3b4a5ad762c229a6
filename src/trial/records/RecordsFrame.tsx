// Every role may use the plain page, so it stands outside the workspace's frame, which shows each role only its screens.
import type { ReactNode } from "react";
import { fontTokens, staffThemeTokens } from "../../shell/boot/theme-tokens.ts";
import { ShellStaffGate } from "../../workspace/gate/ShellStaffGate.tsx";
import { StaffWorkspaceUnavailable } from "../../workspace/layout/StaffWorkspaceUnavailable.tsx";
import { Toast } from "../../workspace/layout/Toast.tsx";
import { useOfflineScreens } from "../../workspace/screens/use-offline-screens.ts";
import { useShellOffline } from "../../workspace/screens/use-shell-offline.ts";
import { useArrivingStaff } from "../../workspace/staff-context.tsx";

export const RecordsFrame = ({ children }: { children: ReactNode }) => (
  <ShellStaffGate layout={PlainLayout}>{children}</ShellStaffGate>
);

function PlainLayout({ children }: { children: ReactNode }) {
  const { session, unavailable, palette, lang, isAr } = useArrivingStaff();
  useOfflineScreens(useShellOffline());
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
