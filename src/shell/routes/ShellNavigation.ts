// Lets code outside the screens open pages inside the app.
import { useEffect } from "react";
import { setShellNavigate } from "../../data/requests/session-hooks.ts";
import { navigateShell } from "./navigate.ts";
import { useShellRouter } from "./router.ts";

export function ShellNavigation() {
  const router = useShellRouter();
  useEffect(() => {
    setShellNavigate((path) => void navigateShell(router, path));
    return () => setShellNavigate(null);
  }, [router]);
  return null;
}
