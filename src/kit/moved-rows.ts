// For lists that change by themselves or after a press. Somebody who aims at a row would hit another one, which has just
// moved there. So a row that has moved takes no press for half a second, and for another half after each press that came too
// early. The keyboard still reaches it.
import { isPressed } from "./is-pressed.ts";

const REST_MS = 500;
const DIMMED_MS = 1000;
/** A row that has moved less is still the one that people see there. */
const NEAR_PX = 4;

/** The rows and where they stand on the screen. Those of a hidden list stand nowhere, and haven't moved when it shows again. */
type Places = Map<Element, DOMRect>;

const placesIn = (box: Element): Places =>
  new Map(
    [...box.querySelectorAll("li, article, [data-row]")]
      .filter((row) => row.getClientRects().length > 0)
      .map((row) => [row, row.getBoundingClientRect()]),
  );

const isNear = (a: DOMRect, b: DOMRect): boolean =>
  Math.max(Math.abs(a.top - b.top), Math.abs(a.left - b.left)) < NEAR_PX;

const isOver = (a: DOMRect, b: DOMRect): boolean =>
  a.top < b.bottom && b.top < a.bottom && a.left < b.right && b.left < a.right;

/** Whether another row has been here, or this one elsewhere. A list in place of another is what somebody has chosen. */
function hasMoved(row: Element, now: Places, before: Places): boolean {
  const [place, stood] = [now.get(row), before.get(row)];
  if (!place) return false;
  if (stood) return !isNear(place, stood);
  return [...before].some(([other, was]) => {
    const is = now.get(other);
    return is && !isNear(is, was) && isOver(was, place);
  });
}

/** Marks the rests that a press begins anew. */
const REST_ID = "rest";
/** Marks the others. */
const ONCE_ID = "rest once";

/** Also the `ref` of a part that comes late and pushes others away, which are no rows. */
export const rest = (part: Element): void => restAs(REST_ID, part);

/**
 * For a large part that a press has brought, also as its `ref`. Further clicks of the same burst press nothing there. Whoever aims
 * at something in it is heard after half a second, however often they have tried before.
 */
export const restOnce = (part: Element | null | undefined): void => {
  if (part) restAs(ONCE_ID, part);
};

function restAs(id: string, part: Element): void {
  // This way it ends by itself, and browser tests wait for it before they press.
  part.animate({ pointerEvents: ["none", "none"] }, { id, duration: REST_MS });
}

globalThis.addEventListener?.("pointerdown", restAnew, true);

/** A press on a resting part goes to what is around it. */
function restAnew(press: PointerEvent): void {
  const { target, clientX, clientY } = press;
  for (const animation of document.getAnimations()) {
    const isRest = animation.id === REST_ID || animation.id === ONCE_ID;
    const part = isRest && (animation.effect as KeyframeEffect).target;
    if (!part || part === target || !(target as Node).contains(part)) continue;
    if (!isAt(part, clientX, clientY)) continue;
    if (animation.id === REST_ID) animation.currentTime = 0;
    // Otherwise it would take the focus, and a double click would select a text.
    press.preventDefault();
  }
}

function isAt(part: Element, x: number, y: number): boolean {
  const { left, right, top, bottom } = part.getBoundingClientRect();
  return left <= x && x < right && top <= y && y < bottom;
}

/**
 * For a row that the app has brought under the pointer. People aim at it for longer, because the last press was there too. It is
 * dimmed until it takes presses again. They see that, so presses that come too early don't prolong it. The light fades, so that
 * nothing flashes.
 */
export function restDimmed(row: Element): void {
  const look = [
    { pointerEvents: "none", opacity: 1 },
    { opacity: 0.6, offset: 0.15 },
    { opacity: 0.6, offset: 0.75 },
    { pointerEvents: "none", opacity: 1 },
  ];
  row.animate(look, DIMMED_MS);
}

/** Which of the rows is now where somebody has pressed. None for a press by keyboard, which has no place. */
export const rowAt = (
  { detail, clientX, clientY }: Pick<MouseEvent, "detail" | "clientX" | "clientY">,
  rows: Element[],
): Element | undefined => rows.find((row) => detail > 0 && isAt(row, clientX, clientY));

/**
 * The `ref` of an element around lists. Their rows are `li` or `article`, or have `data-row`. Whatever comes or goes
 * above them counts, and scrolling doesn't.
 */
export const restMovedRows = (box: HTMLElement | null) => watchRows(box, () => false);

/**
 * The same for a page whose parts unfold. Whoever opens one goes on in it at once, so what their own press has moved
 * doesn't rest.
 */
export const restPushedRows = (box: HTMLElement | null) => watchRows(box, isPressed);

/** How far everything around the box has been scrolled. The browser tells of that only before the next frame. */
export function scrolledAround(box: Element): number {
  let sum = 0;
  for (let part = box.parentElement; part; part = part.parentElement) sum += part.scrollTop;
  return sum;
}

function watchRows(box: HTMLElement | null, isMeant: () => boolean) {
  if (!box) return;
  let places: Places;
  let scrolled: number;
  const note = () => {
    places = placesIn(box);
    scrolled = scrolledAround(box);
  };
  note();
  const look = () => {
    const [before, scrolledBefore] = [places, scrolled];
    note();
    // It gets less by itself where a page becomes shorter, and then rows do move.
    if (scrolled > scrolledBefore || isMeant()) return;
    for (const row of places.keys()) {
      if (hasMoved(row, places, before)) rest(row);
    }
  };
  const changes = new MutationObserver(look);
  changes.observe(document.body, { childList: true, subtree: true });
  const sizes = new ResizeObserver(look);
  sizes.observe(box);
  document.addEventListener("scroll", note, { capture: true, passive: true });
  return () => {
    changes.disconnect();
    sizes.disconnect();
    document.removeEventListener("scroll", note, { capture: true });
  };
}
