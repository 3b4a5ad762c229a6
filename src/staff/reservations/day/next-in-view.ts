// Whoever marks one arrival after another needn't scroll: the list moves on by itself, and its order stays.
import { type RefObject, useLayoutEffect } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id } from "../../../data/records/session.ts";
import { scrollerOf } from "../../../kit/keyboard/use-reveal-focused.ts";

const ARRIVE = "[data-res-arrive]:not([aria-disabled=true])";
/** Who is later than that may not come any more. */
const LATE_MS = 30 * 60_000;

/** To be called with the press on a row's button, before the row changes. The next patient comes to where this one stood. */
export function bringNextHere(button: Element): void {
  const row = button.closest("article");
  const rows = [...(row?.closest("[data-role=res-day-list]")?.querySelectorAll("article") ?? [])];
  const next = row && rows.slice(rows.indexOf(row) + 1).find((other) => other.querySelector(ARRIVE));
  if (!next) return;
  const { top } = row.getBoundingClientRect();
  requestAnimationFrame(() => {
    scrollerOf(next)?.scrollBy({ top: next.getBoundingClientRect().top - top, behavior: "instant" });
  });
}

/**
 * A list that scrolls by itself opens at the first of these patients, and goes on from there as far as it must to show the
 * next one too.
 */
export function useOpensAt(list: RefObject<HTMLElement | null>, { first, next }: Waiting, day: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each day, as soon as it has bookings
  useLayoutEffect(() => {
    const box = list.current;
    const [firstRow, nextRow] = [first, next].map((id) => box?.querySelector(`[data-res-id="${id}"]`));
    if (!box || !firstRow || !nextRow || scrollerOf(nextRow as HTMLElement) !== box) return;
    const head = box.firstElementChild?.getBoundingClientRect().bottom ?? 0;
    box.scrollTop += firstRow.getBoundingClientRect().top - head;
    const below = nextRow.getBoundingClientRect().bottom - box.getBoundingClientRect().bottom;
    if (below > 0) box.scrollTop += below;
  }, [day, first === undefined]);
}

type Waiting = { first?: Id; next?: Id };

/** `first` may be so late that they don't come any more. `next` is the one who is expected now. */
export function whoIsAwaited(bookings: Reservation[], now: number): Waiting {
  const waiting = bookings.filter(({ status }) => status === "booked");
  const next = waiting.find(({ slotStart }) => Date.parse(slotStart) > now - LATE_MS) ?? waiting[0];
  return { first: waiting[0]?.id, next: next?.id };
}
