/*
 * Draws nothing for any status; the props only settle what a caller has to pass.
 */
import type { StaffTexts } from "../dictionary/en.ts";
import type { OperatorSwitch } from "./use-operator-switch.ts";

type BannerProps = {
  status: OperatorSwitch;
  isAr: boolean;
  t: StaffTexts;
  /** The switched session has not loaded. */
  recovering: boolean;
};

export const SuperadminSessionBanner = (_: BannerProps) => null;
