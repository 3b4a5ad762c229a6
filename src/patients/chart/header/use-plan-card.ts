// Whether the card of the treatment plan is open. The device remembers what the person chose.
import { useState } from "react";
import { deviceStorage } from "../../../data/device-storage.ts";
import { scrollToPart } from "../tabs/use-chart-tabs.ts";

const STORED = "dc_planopen";

export type PlanCardState = ReturnType<typeof usePlanCard>;

export function usePlanCard() {
  const [isOpen, setOpen] = useState(() => deviceStorage.read(STORED) === "1");
  return {
    isOpen,
    toggle() {
      setOpen(!isOpen);
      deviceStorage.write(STORED, isOpen ? "0" : "1");
    },
    /** Opens it this once and brings it into view. */
    show() {
      setOpen(true);
      requestAnimationFrame(() => scrollToPart('[data-role="plan-card"]'));
    },
  };
}
