// What stands around every page, so that one set of static pages behaves in a browser, in the phone shell and
// in the desktop shell, whatever page the app was opened on.
import type { ReactNode } from "react";
import { ShellAuthBoot } from "../auth/auth-boot.ts";
import { ShellDeepLinks } from "../routes/ShellDeepLinks.tsx";
import { ShellRouterBridge } from "../routes/ShellRouterBridge.tsx";
import { NativeShellInit } from "./NativeShellInit.tsx";
import { ThemeRestamp } from "./theme-mode.ts";
import { ViewportLock } from "./ViewportLock.tsx";

export function RootLayout({ children }: { children: ReactNode }) {
  return (
    <>
      <ThemeRestamp />
      <ViewportLock />
      {/* before the shell starts: the link that opened the app may come at once */}
      <ShellDeepLinks />
      <NativeShellInit />
      <ShellRouterBridge>{children}</ShellRouterBridge>
      <ShellAuthBoot />
    </>
  );
}
