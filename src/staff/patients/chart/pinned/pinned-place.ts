// Where the strip of pinned sections stands.
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import type { PinnedSections } from "./pinned-sections.ts";

/** `head`: in the header's card. `below`: under it, on phones. `band`: over the bottom of the window. */
export type PinnedPlace = "head" | "below" | "band";

/** A phone has no room for a band. The choice still counts on larger screens. */
export function usePinnedPlace({ pos }: PinnedSections): PinnedPlace {
  const { isPhone } = usePhoneTier();
  if (isPhone) return "below";
  return pos === "bottom" ? "band" : "head";
}
