// The layout around every page. It makes the same static pages work in a browser, in the phone app and in the desktop
// app, whichever page is opened first.
import type { ReactNode } from "react";
import { ShellNavigation } from "../routes/ShellNavigation.ts";
import { ShellRouterBridge } from "../routes/ShellRouterBridge.tsx";
import { NativeShellInit } from "./NativeShellInit.tsx";
import { ThemeRestamp } from "./theme-mode.ts";
import { ViewportLock } from "./ViewportLock.tsx";

type RootLayoutProps = {
  /** What else starts with the app. */
  starts?: ReactNode;
  children: ReactNode;
};

export function RootLayout({ starts, children }: RootLayoutProps) {
  return (
    <>
      <ThemeRestamp />
      <ViewportLock />
      {/* both before the shell starts, which may report at once the link that opened the app */}
      <ShellNavigation />
      {starts}
      <NativeShellInit />
      <ShellRouterBridge>{children}</ShellRouterBridge>
    </>
  );
}
