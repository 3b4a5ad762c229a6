import type { OperatorSwitch } from "./use-operator-switch.ts";

/** What the banner takes from the top of the window, as a length for a style. */
export const bannerHeight = (status: OperatorSwitch | null): string =>
  status?.active ? "calc(46px + env(safe-area-inset-top))" : "0px";
