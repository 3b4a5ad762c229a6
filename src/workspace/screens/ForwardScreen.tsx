// A screen's other name in an address: leads to the screen itself, and leaves no entry to go back to.
import { useEffect } from "react";
import { useShellRouter } from "../../shell/routes/router.ts";
import { SCREEN_PATHS, screenForPath } from "./screen-table.ts";
import { useLivePathname } from "./use-live-pathname.ts";

export function ForwardScreen() {
  const router = useShellRouter();
  const to = SCREEN_PATHS[screenForPath(useLivePathname())];
  useEffect(() => void router.replace(to), [router, to]);
  return null;
}
