// Which pages show all that is written on them. On a phone that is only the newest one at first.
import { useState } from "react";
import type { Id } from "../../../../data/records/session.ts";
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import type { VisitPage } from "./visit-pages.ts";

export function useOpenPages(pages: VisitPage[]) {
  const { isPhone } = usePhoneTier();
  const [all, setAll] = useState<boolean | null>(null);
  const [single, setSingle] = useState<Record<Id, boolean>>({});
  const newest = pages[0]?.visit.id;
  const isOpen = (id: Id) => single[id] ?? all ?? (!isPhone || id === newest);
  const areAllOpen = pages.every(({ visit }) => isOpen(visit.id));
  return {
    isOpen,
    areAllOpen,
    toggle: (id: Id) => setSingle((now) => ({ ...now, [id]: !isOpen(id) })),
    toggleAll(): void {
      setAll(!areAllOpen);
      setSingle({});
    },
  };
}
