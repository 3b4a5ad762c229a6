// The messages of `showToast` and `showFailure`, above the bars at the screen's bottom and never over what is kept clear.
import { useRef } from "react";
import { ToastRegion } from "../../../kit/toasts/ToastRegion.tsx";
import { useToastOffset } from "../../../shell/boot/bottom-chrome.ts";
import { useArrivingStaff, useToast } from "../staff-context.tsx";
import { useOutOfTheWay } from "./use-out-of-the-way.ts";

export function Toast() {
  const { lang, closeToast } = useArrivingStaff();
  const toast = useToast();
  const box = useRef<HTMLDivElement>(null);
  useOutOfTheWay(box, toast, "up");
  return <ToastRegion ref={box} toast={toast} lang={lang} onClose={closeToast} bottom={useToastOffset()} />;
}
