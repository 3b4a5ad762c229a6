// Whoever marks one arrival after another needn't scroll: the list moves on by itself, and its order stays.
import { type RefObject, useLayoutEffect, useRef } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { scrollerOf } from "../../../kit/keyboard/use-reveal-focused.ts";
import { restDimmed, rowAt } from "../../../kit/moved-rows.ts";

const ARRIVED = "[data-res-arrive]";
const ARRIVE = `${ARRIVED}:not([aria-disabled=true])`;
/** Who is later than that may not come any more. */
const LATE_MS = 30 * 60_000;
const AIR_PX = 8;
const FASTER_MS = 1000;

let lastPress: MouseEvent | null = null;
/** The row that was brought under the pointer, until a press reaches it or goes elsewhere. */
let rested: Element | null = null;
/** What that was when the present press came. */
let restedBefore: Element | null = null;

globalThis.addEventListener?.(
  "click",
  (press) => {
    lastPress = press;
    restedBefore = rested;
    // A press by keyboard doesn't count, nor one that came too early and went to what is around the row.
    if (press.detail > 0 && !(press.target as Node).contains(rested)) rested = null;
  },
  true,
);

/**
 * Whether this is the first press that the button takes since its row was brought under the pointer. After one that came too
 * early, browsers count it as a further one of the same burst.
 */
export const hasJustRested = (button: Element): boolean => Boolean(restedBefore?.contains(button));

/** A slow second press was meant for the row before. */
function restUnderPointer(rows: Element[]): void {
  const row = lastPress && rowAt(lastPress, rows);
  if (!row) return;
  rested = row;
  restDimmed(row);
}

/**
 * To be called with the press on a row's button, before the row changes. The next patient comes to where this one stood, and
 * after the last one the first of those who are late.
 */
export function bringNextHere(button: Element): void {
  const row = button.closest("article");
  const rows = [...(row?.closest("[data-role=res-day-list]")?.querySelectorAll("article") ?? [])];
  if (!row) return;
  const place = rows.indexOf(row);
  const next = [...rows.slice(place + 1), ...rows.slice(0, place)].find((other) =>
    other.querySelector(ARRIVE),
  );
  // Otherwise the message about this arrival may cover it.
  for (const other of rows) other.toggleAttribute("data-kept-clear", other === next);
  if (!next) return;
  // Rows differ in height, and whoever has pressed "Arrived" needs the next one there.
  const topOf = (one: Element) =>
    ((button.matches(ARRIVED) && one.querySelector(ARRIVED)) || one).getBoundingClientRect().top;
  const top = topOf(row);
  requestAnimationFrame(() => {
    // Somebody may have gone on to another page.
    if (!next.isConnected) return;
    const scroller = scrollerOf(next);
    scroller?.scrollBy({ top: topOf(next) - top, behavior: "instant" });
    show(next);
    // Browsers say so only with the next frame. Until then the rows would seem to have moved by themselves, and take no press.
    scroller?.dispatchEvent(new Event("scroll"));
    restUnderPointer(rows.filter((other) => other !== row));
  });
}

/**
 * For a press on "Arrived" in the row of a patient who is here already. If a colleague has marked them less than a second ago,
 * whoever presses wanted to do the same, and goes on to the next patient. A press that marks them itself calls `noteOwn`.
 */
export function useFasterColleague(isHere: boolean) {
  const isNoted = useRef(isHere);
  const since = useRef(Number.NEGATIVE_INFINITY);
  useLayoutEffect(() => {
    if (isHere && !isNoted.current) since.current = Date.now();
    isNoted.current = isHere;
  }, [isHere]);
  return {
    noteOwn: () => {
      isNoted.current = true;
    },
    wasFaster: () => Date.now() - since.current < FASTER_MS,
  };
}

/** As near as its list comes, the page may have to move too. */
const show = (row: Element) => row.scrollIntoView({ block: "nearest", behavior: "instant" });

/**
 * The day's list opens at who is expected now. Those who are late stand above, as far as there is room. Where the page
 * scrolls instead of the list, it moves only for whoever has just come to it.
 */
export function useOpensAt(
  list: RefObject<HTMLElement | null>,
  { day, today, now, bookings }: { day: DayKey; today: DayKey; now: number; bookings: Reservation[] },
): void {
  const opened = useRef<DayKey | null>(null);
  useLayoutEffect(() => {
    const box = list.current;
    // Today's bookings may still be on their way.
    if (!box || opened.current === day || (day === today && bookings.length === 0)) return;
    const hasJustCome = opened.current === null;
    opened.current = day;
    box.scrollTop = 0;
    if (day !== today) return;
    const [first, next] = whoIsAwaited(bookings, now).map((id) => box.querySelector(`[data-res-id="${id}"]`));
    if (!first || !next) return;
    if (scrollerOf(next as HTMLElement) === box) {
      const head = box.firstElementChild?.getBoundingClientRect().bottom ?? 0;
      box.scrollTop += first.getBoundingClientRect().top - head;
      const below = next.getBoundingClientRect().bottom + AIR_PX - box.getBoundingClientRect().bottom;
      if (below > 0) box.scrollTop += below;
    } else if (hasJustCome) show(next);
  }, [list, day, today, now, bookings]);
}

/** The first who hasn't come, and the first of them who isn't too late. */
function whoIsAwaited(bookings: Reservation[], now: number) {
  const waiting = bookings.filter(({ status }) => status === "booked");
  const next = waiting.find(({ slotStart }) => Date.parse(slotStart) > now - LATE_MS) ?? waiting[0];
  return [waiting[0]?.id, next?.id];
}
