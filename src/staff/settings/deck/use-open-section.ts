// Which section is open, and where the focus goes when that changes. Every visit to the settings begins on the deck, unless the
// address names a section ("?section=team"), as that of an alert does.
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useLocation, useSearch } from "wouter";
import { useShellRouter } from "../../../shell/routes/router.ts";
import type { SectionId } from "./sections.tsx";

/** `shown`: the sections on the person's deck. Another one never opens, and closes when the owner changes their view. */
export function useOpenSection(shown: readonly SectionId[]) {
  const [chosen, setOpen] = useState<SectionId | null>(null);
  const open = chosen && shown.includes(chosen) ? chosen : null;
  const asked = new URLSearchParams(useSearch()).get("section");
  const [path] = useLocation();
  const router = useShellRouter();
  // An alert may name one while the settings are open, and the same one again later.
  useLayoutEffect(() => {
    if (!asked) return;
    setOpen(asked as SectionId);
    router.replace(path);
  }, [asked, path, router]);
  const backButton = useRef<HTMLButtonElement>(null);
  const cards = useRef<Partial<Record<SectionId, HTMLButtonElement | null>>>({});

  const before = useRef(open);
  useLayoutEffect(() => {
    const left = before.current;
    before.current = open;
    if (left === open) return;
    // What was pressed is hidden now.
    const next = open ? backButton.current : left && cards.current[left];
    if (next) next.focus({ preventScroll: true });
    // On a phone, the main area scrolls in place of the window.
    for (const scroller of [window, document.querySelector("main")])
      scroller?.scrollTo({ top: 0, behavior: "instant" });
  }, [open]);

  useEffect(() => {
    if (!open) return;
    const close = (event: KeyboardEvent) => {
      const isTaken = event.defaultPrevented || (event.target as Element).closest?.("dialog");
      if (event.key === "Escape" && !event.isComposing && !isTaken) setOpen(null);
    };
    window.addEventListener("keydown", close);
    return () => window.removeEventListener("keydown", close);
  }, [open]);

  return { open, setOpen, backButton, cards };
}
