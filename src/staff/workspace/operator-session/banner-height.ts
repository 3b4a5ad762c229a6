import type { OperatorSwitch } from "./use-operator-switch.ts";

/** The banner's height at the top of the window, as a CSS length. */
export const bannerHeight = (status: OperatorSwitch | null): string =>
  status?.active ? "calc(46px + env(safe-area-inset-top))" : "0px";
