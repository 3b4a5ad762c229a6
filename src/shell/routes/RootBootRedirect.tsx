// The page "/". The server also sends it for paths without a file of their own, such as a patient's chart. So it reads
// the full address and opens the page that belongs to it.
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
    // A link that opened the app may lead to this page again before the next page shows.
    window.addEventListener("pushState", leave);
    return () => window.removeEventListener("pushState", leave);
  }, [router]);
  return <ShellBootPlaceholder label="Tavrin" />;
}
