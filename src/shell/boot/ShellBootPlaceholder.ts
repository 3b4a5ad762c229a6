// Shows until a page's screen renders: the app icon on the page's background, or the background alone. The build writes
// the same element into the static pages; it runs in Node.js, which can't read JSX.
import { createElement, type ReactElement } from "react";

export const LOADING_LABEL = "جارٍ التحميل · Loading";

/** Without a label there is no icon. `gate` is the state of the staff gate that shows the placeholder. */
export function ShellBootPlaceholder({ label, gate }: { label?: string; gate?: string }): ReactElement {
  if (!label) return createElement("div", { className: "shell-boot" });
  return createElement(
    "div",
    { className: "shell-boot", role: "status", "aria-label": label, "data-shell-gate": gate },
    createElement("img", { src: "/icons/icon-192.png", alt: "", width: 76, height: 76 }),
  );
}

/** The placeholder of the staff gate. */
export function ShellBootSplash({ gate }: { gate: "checking" | "leaving" }): ReactElement {
  return ShellBootPlaceholder({ label: LOADING_LABEL, gate });
}
