// Zooming and moving a picture in a viewer by touch, mouse, wheel and keys. While somebody moves the picture, only its
// transform changes and only what reads `scale` renders, so that also a large photo follows the finger on a slow phone.
import {
  type KeyboardEvent,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { createStore } from "../../kit/store.ts";
import {
  FITTED,
  fitInto,
  inReach,
  isWhole,
  type Point,
  type Size,
  transformOf,
  type View,
  zoomAt,
  zoomByWheel,
} from "./pan-zoom.ts";
import { type TakePress, useViewGestures } from "./use-view-gestures.ts";

type PanZoomOptions = {
  /** The picture. Another one begins as a whole. */
  src: string;
  /** What a single pressed pointer does in place of moving the picture. */
  takePress?: TakePress;
  /** False while taps draw. */
  doubleTapZooms?: boolean;
};

const ZOOM_STEP = 1.25;
const KEY_PAN_PX = 40;
const MIDDLE: Point = { x: 0, y: 0 };
const UNKNOWN: Size = { width: 0, height: 0 };
const ARROWS: Record<string, Point> = {
  ArrowLeft: { x: KEY_PAN_PX, y: 0 },
  ArrowRight: { x: -KEY_PAN_PX, y: 0 },
  ArrowUp: { x: 0, y: KEY_PAN_PX },
  ArrowDown: { x: 0, y: -KEY_PAN_PX },
};

/** Two fingers that pinch on a touchpad come as a wheel with the Ctrl key, in smaller steps. */
function notchesOf({ deltaY, deltaMode, ctrlKey }: WheelEvent): number {
  const isInPixels = deltaMode === WheelEvent.DOM_DELTA_PIXEL;
  const part = isInPixels ? Math.abs(deltaY) / (ctrlKey ? 10 : 50) : 1;
  return Math.sign(deltaY) * Math.min(1, part);
}

export type PanZoom = ReturnType<typeof usePanZoom>;

export function usePanZoom({ src, takePress, doubleTapZooms = true }: PanZoomOptions) {
  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  const [room, setRoom] = useState(UNKNOWN);
  const [loaded, setLoaded] = useState({ src, size: UNKNOWN });
  /** Apart from React's state, because it changes with every step of a pinch. */
  const [scale] = useState(() => createStore(1));
  const [shown, setShown] = useState({ isZoomed: false, isFitted: true });
  const picture = useRef<HTMLDivElement>(null);
  const view = useRef(FITTED);
  // Also when people come back to a picture: it has to load again.
  if (loaded.src !== src) setLoaded({ src, size: UNKNOWN });
  const natural = loaded.size;
  const fitted = natural.width && room.width ? fitInto(natural, room) : UNKNOWN;

  const show = (next: View) => {
    view.current = next;
    if (picture.current) picture.current.style.transform = transformOf(next);
    scale.write(next.scale);
    const isZoomed = next.scale > 1;
    const isFitted = !isZoomed && next.x === 0 && next.y === 0;
    setShown((last) =>
      last.isZoomed === isZoomed && last.isFitted === isFitted ? last : { isZoomed, isFitted },
    );
  };
  /** Another window or a phone's keyboard leaves the same part of the picture in the middle. */
  const fitAnew = useEffectEvent((factor: number) => {
    const { scale, x, y } = view.current;
    show(factor ? inReach({ scale, x: x * factor, y: y * factor }, fitted) : FITTED);
  });
  const lastWidth = useRef(0);
  useLayoutEffect(() => {
    fitAnew(lastWidth.current && fitted.width / lastWidth.current);
    lastWidth.current = fitted.width;
  }, [fitted.width]);

  /** Relative to the middle of the viewport. */
  const pointOf = ({ clientX, clientY }: { clientX: number; clientY: number }): Point => {
    const { left, top, width, height } = viewport?.getBoundingClientRect() ?? new DOMRect();
    return { x: clientX - left - width / 2, y: clientY - top - height / 2 };
  };
  const setLive = (isLive: boolean) => {
    if (picture.current) picture.current.dataset.live = isLive ? "1" : "0";
  };
  const { isTap, ...pointers } = useViewGestures({
    ...{ view, fitted, show, setLive },
    ...{ pointOf, takePress, doubleTapZooms },
  });

  const turnWheel = useEffectEvent((event: WheelEvent) => {
    event.preventDefault();
    show(zoomByWheel(view.current, notchesOf(event), pointOf(event), fitted));
  });
  /** After a quick stroke browsers may take the next tap, such as one on "Save", for the end of a scroll, and drop it. */
  const keepNextTap = useEffectEvent((event: TouchEvent) => {
    if (!isTap() && event.cancelable) event.preventDefault();
  });
  useEffect(() => {
    if (!viewport) return;
    const sizes = new ResizeObserver(() =>
      setRoom({ width: viewport.clientWidth, height: viewport.clientHeight }),
    );
    sizes.observe(viewport);
    // React's own listeners can't prevent what the browser does.
    const onWheel = (event: WheelEvent) => turnWheel(event);
    viewport.addEventListener("wheel", onWheel, { passive: false });
    const onTouchMove = (event: TouchEvent) => keepNextTap(event);
    viewport.addEventListener("touchmove", onTouchMove, { passive: false });
    return () => {
      sizes.disconnect();
      viewport.removeEventListener("wheel", onWheel);
      viewport.removeEventListener("touchmove", onTouchMove);
    };
  }, [viewport]);

  const zoomBy = (factor: number) => show(zoomAt(view.current, view.current.scale * factor, MIDDLE, fitted));
  const zoomIn = () => zoomBy(ZOOM_STEP);
  const zoomOut = () => zoomBy(1 / ZOOM_STEP);
  const showWhole = () => show(FITTED);

  /** Zooms with "+", "−" and "0", and moves the picture with the arrow keys. */
  const onKeyDown = (event: KeyboardEvent) => {
    const isTyping = (event.target as Element).matches("input, textarea, select");
    if (isTyping || event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey) return;
    const { key } = event;
    const arrow = ARROWS[key];
    if (key === "+" || key === "=") zoomIn();
    else if (key === "-" || key === "_") zoomOut();
    else if (key === "0") showWhole();
    else if (arrow && !(arrow.y && isWhole(view.current.scale))) {
      const { scale, x, y } = view.current;
      show(inReach({ scale, x: x + arrow.x, y: y + arrow.y }, fitted));
    } else return;
    event.preventDefault();
  };

  return {
    ...shown,
    scale,
    /** 0 until the picture has loaded. */
    natural,
    zoomIn,
    zoomOut,
    showWhole,
    onKeyDown,
    /** For the element in whose middle the picture lies. */
    viewport: { ref: setViewport, ...pointers },
    /** For the element that has the size of the fitted picture. */
    picture: { ref: picture, style: fitted, "data-live": "0" },
    /** For the image. */
    onLoad: ({ currentTarget: image }: SyntheticEvent<HTMLImageElement>) =>
      setLoaded({ src, size: { width: image.naturalWidth, height: image.naturalHeight } }),
  };
}
