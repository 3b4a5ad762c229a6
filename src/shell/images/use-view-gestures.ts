// What fingers and the mouse do with a picture: one pointer moves it, two zoom it, and a double tap brings a part closer.
import { type PointerEvent, type RefObject, useRef } from "react";
import { FITTED, isWhole, type Point, pull, type Size, type View, zoomByDoubleTap } from "./pan-zoom.ts";

/** Something else than moving the picture, such as drawing a line. */
export type Press = {
  /** Called for the last time where the pointer is released. */
  move: (event: PointerEvent) => void;
  /** "pinched": a second finger came, and from now on both zoom the picture. */
  end: (how: "released" | "cancelled" | "pinched") => void;
};

/** Asked whenever a single pointer is pressed. Null lets it move the picture. */
export type TakePress = (event: PointerEvent, scale: number) => Press | null;

type GestureOptions = {
  view: RefObject<View>;
  /** The size of the whole picture in the viewport. */
  fitted: Size;
  show: (view: View) => void;
  /** While a pointer is pressed. */
  setLive: (isLive: boolean) => void;
  /** Relative to the middle of the viewport. */
  pointOf: (event: PointerEvent) => Point;
  takePress?: TakePress;
  doubleTapZooms: boolean;
};

const TAP_MOVES_PX = 10;
const DOUBLE_TAP_MS = 350;
const DOUBLE_TAP_PX = 30;

type Tap = { at: Point; time: number };

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);
const between = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

export function useViewGestures(options: GestureOptions) {
  const { view, fitted, show, setLive, pointOf, takePress, doubleTapZooms } = options;
  /** Where the pressed pointers are, in the order in which they were pressed. */
  const pointers = useRef(new Map<number, Point>());
  /** How it was when the last pointer came or went. */
  const start = useRef({ view: FITTED, points: [] as Point[] });
  /**
   * The middle of the viewport in the window. Asked for at every move, the browser would have to lay out the page again
   * and again.
   */
  const middle = useRef<Point>({ x: 0, y: 0 });
  const press = useRef<Press>(null);
  const hasPinched = useRef(false);
  /** The press of a single pointer that has not moved yet. */
  const tap = useRef<Tap>(null);
  const lastTap = useRef<Tap>(null);

  const startHere = () => {
    start.current = { view: view.current, points: [...pointers.current.values()] };
  };

  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    const isOnControl = (event.target as Element).closest("button, input, [role=alert]");
    if (isOnControl || event.button > 0) return;
    try {
      event.currentTarget.setPointerCapture(event.pointerId);
    } catch {
      // it has been released already
    }
    const at = pointOf(event);
    middle.current = { x: event.clientX - at.x, y: event.clientY - at.y };
    pointers.current.set(event.pointerId, at);
    startHere();
    setLive(true);
    hasPinched.current = pointers.current.size > 1;
    if (hasPinched.current) {
      press.current?.end("pinched");
      press.current = null;
      tap.current = null;
    } else {
      press.current = takePress?.(event, view.current.scale) ?? null;
      tap.current = { at, time: event.timeStamp };
    }
  };

  const onPointerMove = (event: PointerEvent) => {
    if (!pointers.current.has(event.pointerId)) return;
    const at = { x: event.clientX - middle.current.x, y: event.clientY - middle.current.y };
    pointers.current.set(event.pointerId, at);
    if (tap.current && distance(at, tap.current.at) > TAP_MOVES_PX) tap.current = null;
    if (press.current) return press.current.move(event);
    const { view: before, points } = start.current;
    const [a = at, b] = points;
    const [c = at, d] = pointers.current.values();
    if (b && d) {
      const factor = distance(c, d) / (distance(a, b) || 1);
      show(pull(before, before.scale * factor, between(a, b), between(c, d), fitted));
    } else show(pull(before, before.scale, a, c, fitted));
  };

  const release = (event: PointerEvent, how: "released" | "cancelled") => {
    if (!pointers.current.delete(event.pointerId)) return;
    startHere();
    // The finger that stays after a pinch goes on moving the picture.
    if (pointers.current.size > 0) return;
    setLive(false);
    if (hasPinched.current && isWhole(view.current.scale)) show(FITTED);
    press.current?.end(how);
    press.current = null;
    if (how === "released" && tap.current && doubleTapZooms) takeTap(tap.current);
    else lastTap.current = null;
  };

  const takeTap = (now: Tap) => {
    const before = lastTap.current;
    const isSecond =
      before && now.time - before.time < DOUBLE_TAP_MS && distance(now.at, before.at) < DOUBLE_TAP_PX;
    lastTap.current = isSecond ? null : now;
    if (isSecond) show(zoomByDoubleTap(view.current, now.at, fitted));
  };

  return {
    /** Whether the pressed finger has not moved yet. */
    isTap: () => tap.current !== null,
    onPointerDown,
    onPointerMove,
    onPointerUp: (event: PointerEvent) => {
      onPointerMove(event);
      release(event, "released");
    },
    onPointerCancel: (event: PointerEvent) => release(event, "cancelled"),
    // Comes after every release, and alone when the browser lets go of a pointer by itself.
    onLostPointerCapture: (event: PointerEvent) => release(event, "cancelled"),
  };
}
