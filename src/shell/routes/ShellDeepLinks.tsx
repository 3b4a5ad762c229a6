// Finishes a Google sign-in that comes back to an installed app.
import { useEffect } from "react";
import { expectGoogleReturn, handleGoogleNativeReturn } from "../auth/google-return.ts";
import { isDesktopShell } from "../bridges/desktop-shell.ts";
import { onAppEvent } from "../bridges/phone-shell.ts";
import { useShellRouter } from "./router.ts";

declare global {
  interface Window {
    /** The desktop host calls it with the full address that opened the app. */
    __tavrinDesktopDeepLink?: (address: string) => void;
  }
}

/** The host may deliver the same address more than once, but a sign-in can be finished only once. */
let lastDesktopAddress: string | undefined;

export function ShellDeepLinks() {
  const router = useShellRouter();

  useEffect(() => {
    const stopUrls = onAppEvent("openedByUrl", (event) => void handleGoogleNativeReturn(event, router));
    const stopStates = onAppEvent("stateChange", ({ active }) => {
      if (active) expectGoogleReturn();
    });
    return () => {
      stopUrls();
      stopStates();
    };
  }, [router]);

  useEffect(() => {
    if (!isDesktopShell()) return;
    window.__tavrinDesktopDeepLink = (address) => {
      if (address === lastDesktopAddress) return;
      lastDesktopAddress = address;
      void handleGoogleNativeReturn({ url: address }, router);
    };
    window.addEventListener("focus", expectGoogleReturn);
    return () => {
      delete window.__tavrinDesktopDeepLink;
      window.removeEventListener("focus", expectGoogleReturn);
    };
  }, [router]);

  return null;
}
