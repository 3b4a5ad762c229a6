// Makes an image a button that opens it at full size.
import type { KeyboardEvent, MouseEvent } from "react";
import "./zoom-trigger.css";

/** `shown`: what is in the image, when the label only says what a press does. */
export function zoomTriggerProps(open: () => void, label: string, shown?: string) {
  return {
    "data-zoom-trigger": "1",
    role: "button",
    tabIndex: 0,
    "aria-label": label,
    "aria-description": shown === label ? undefined : shown,
    onClick: (event: MouseEvent) => {
      event.stopPropagation();
      open();
    },
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== "Enter" && event.key !== " ") return;
      event.preventDefault();
      event.stopPropagation();
      open();
    },
  };
}
