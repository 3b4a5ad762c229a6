// The layout around every page. It makes the same static pages work in a browser, in the phone app and in the desktop
// app, whichever page is opened first.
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
      {/* before the shell starts, which may report at once the link that opened the app */}
      <ShellDeepLinks />
      <NativeShellInit />
      <ShellRouterBridge>{children}</ShellRouterBridge>
      <ShellAuthBoot />
    </>
  );
}
