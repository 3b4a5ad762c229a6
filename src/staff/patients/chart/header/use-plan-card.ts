// Whether the card of the treatment plan is open. The device remembers what the person chose on the bar above it.
import { useState } from "react";
import { deviceStorage } from "../../../../data/device-storage.ts";
import { useDraft } from "../../../workspace/drafts.tsx";
import { scrollToPart } from "../tabs/use-chart-tabs.ts";

const STORED = "dc_planopen";

export type PlanCardState = ReturnType<typeof usePlanCard>;

export function usePlanCard() {
  const [isChosen, setChosen] = useState(() => deviceStorage.read(STORED) === "1");
  // With the drafts, because somebody opened it this way to write something.
  const [isShown, setShown] = useDraft("plan card", false);
  const isOpen = isChosen || isShown;
  return {
    isOpen,
    toggle() {
      setShown(false);
      setChosen(!isOpen);
      deviceStorage.write(STORED, isOpen ? "0" : "1");
    },
    /** Opens it on this chart only, and brings it into view. */
    show() {
      setShown(true);
      requestAnimationFrame(() => scrollToPart('[data-role="plan-card"]'));
    },
  };
}
