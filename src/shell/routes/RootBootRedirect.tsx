// The page "/". Hosts also show it for a path that has no file of its own, such as a patient's chart, so it
// sends every launch to where its full address belongs.
import { useEffect } from "react";
import { ShellBootPlaceholder } from "../boot/ShellBootPlaceholder.ts";
import { leaveFor } from "./navigate.ts";
import { useShellRouter } from "./router.ts";

export function RootBootRedirect() {
  const router = useShellRouter();
  useEffect(() => {
    const leave = () => {
      const { pathname, search, hash } = window.location;
      leaveFor(router, pathname + search + hash);
    };
    leave();
    // A link that opened the app may lead right back here, before the next page has taken this one's place.
    window.addEventListener("pushState", leave);
    return () => window.removeEventListener("pushState", leave);
  }, [router]);
  return <ShellBootPlaceholder label="Tavrin" />;
}
