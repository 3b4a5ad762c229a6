// The page "/". Hosts also show it for a path that has no file of its own, such as a patient's chart, so it
// sends every launch to where its full address belongs.
import { useEffect } from "react";
import { ShellBootPlaceholder } from "../boot/ShellBootPlaceholder.ts";
import { leaveFor } from "./navigate.ts";
import { useShellRouter } from "./router.ts";

export function RootBootRedirect() {
  const router = useShellRouter();
  useEffect(() => {
    const { pathname, search, hash } = window.location;
    leaveFor(router, pathname + search + hash);
  }, [router]);
  return <ShellBootPlaceholder label="Tavrin" />;
}
