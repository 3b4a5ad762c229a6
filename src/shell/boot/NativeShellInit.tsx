// Makes the pages feel like an app inside the phone and desktop apps: no browser menu, and a light vibration on taps.
// It also starts the capabilities of shell-slots.tsx.
import { useEffect } from "react";
import { useLocation } from "wouter";
import { hapticTap, nativeShellPlugins } from "../bridges/phone-shell.ts";
import { SHELL_SLOTS, type ShellSlot } from "./shell-slots.tsx";

/** Clicks on navigation entries, filled buttons and the account menu give a light vibration. */
export const HAPTIC_TAP_SELECTOR = [
  '[data-btn="solid"]',
  "[data-nav]",
  "[data-account-siteadmin]",
  "[data-account-datasec]",
  "[data-account-settings]",
  "[data-account-logout]",
  "[data-account-chats]",
].join(", ");

const OWN_CONTEXT_MENU = 'input, textarea, select, [contenteditable="true"], [data-allow-context]';

const isInside = (target: EventTarget | null, selector: string) =>
  target instanceof Element && target.closest(selector) !== null;

export function NativeShellInit({ slots = SHELL_SLOTS }: { slots?: Record<string, ShellSlot> }) {
  const [path] = useLocation();

  useEffect(() => {
    const root = document.documentElement;
    if (!root.hasAttribute("data-shell") && nativeShellPlugins()) root.dataset.shell = "phone";
    for (const slot of Object.values(slots)) slot.start?.();

    const keepMenuShut = (event: MouseEvent) => {
      if (root.hasAttribute("data-shell") && !isInside(event.target, OWN_CONTEXT_MENU))
        event.preventDefault();
    };
    const tap = (event: MouseEvent) => {
      if (root.hasAttribute("data-shell") && isInside(event.target, HAPTIC_TAP_SELECTOR)) hapticTap();
    };
    document.addEventListener("contextmenu", keepMenuShut);
    // In the capture phase, because a dialog stops its clicks from reaching the document.
    document.addEventListener("click", tap, true);
    return () => {
      document.removeEventListener("contextmenu", keepMenuShut);
      document.removeEventListener("click", tap, true);
    };
  }, [slots]);

  useEffect(() => {
    for (const slot of Object.values(slots)) slot.onPath?.(path);
  }, [slots, path]);

  return Object.entries(slots).map(([name, { View }]) => View && <View key={name} path={path} />);
}
