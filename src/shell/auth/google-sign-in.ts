// Starts a sign-in with Google; google-return.ts finishes it.
import { useCallback, useEffect, useState } from "react";
import { likelyOnline } from "../../data/offline/sync-status.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { useInBrowser } from "../../kit/store.ts";
import { detectShell } from "../bridges/detect-shell.ts";
import { openExternalUrl, phonePlatform } from "../bridges/phone-shell.ts";
import {
  GOOGLE_NATIVE_REDIRECT,
  keepNextPath,
  markGooglePending,
  setGoogleNativeFailureListener,
} from "./google-return.ts";
import type { SignInFailure } from "./sign-in-failure.ts";

/** "native" opens a browser outside the app, which leads back into the app. */
type Flow = "web" | "native" | "unavailable";

function flowHere(): Flow {
  const shell = detectShell();
  if (shell === "web") return "web";
  return shell === "desktop" || phonePlatform() === "android" ? "native" : "unavailable";
}

export function useGoogleSignIn(nextPath: string | null) {
  const flow = useInBrowser<Flow>(flowHere, "unavailable");
  const [state, setState] = useState<"ready" | "busy" | SignInFailure | "deviceFull">("ready");

  const fail = useCallback((failure: SignInFailure | "deviceFull") => {
    markGooglePending(false);
    setState(failure);
  }, []);

  useEffect(() => {
    setGoogleNativeFailureListener(fail);
    return () => setGoogleNativeFailureListener(null);
  }, [fail]);

  // After the back button at Google, the browser shows this page as it was left, with the button busy.
  useEffect(() => {
    const turnedBack = ({ persisted }: PageTransitionEvent) => {
      if (persisted) setState("ready");
    };
    addEventListener("pageshow", turnedBack);
    return () => removeEventListener("pageshow", turnedBack);
  }, []);

  /** The button stays busy until the page is left or the sign-in has failed. */
  async function startGoogleSignIn() {
    if (state === "busy" || flow === "unavailable") return;
    // The browser would replace this page by its own about the missing network.
    if (!likelyOnline()) return fail("unreached");
    const isNative = flow === "native";
    setState("busy");
    keepNextPath(nextPath);
    markGooglePending(isNative);
    const returnTo = isNative ? GOOGLE_NATIVE_REDIRECT : `${location.origin}/auth/callback`;
    const { data, error } = await getBackendClient().startOAuth("google", returnTo, {
      skipRedirect: isNative,
    });
    if (error || (isNative && openExternalUrl(data.url) === "none")) {
      keepNextPath(null);
      // The device has to keep a proof of the sign-in until Google leads back.
      fail(error?.message.startsWith("QuotaExceededError") ? "deviceFull" : "refused");
    }
  }

  return { isAvailable: flow !== "unavailable", state, startGoogleSignIn };
}
