// How big the symbol panel may be and where it may stand: off the window's edges, above a phone's keyboard, and never
// over the field that it writes into.
export const GLYPH_MIN_W = 260;
export const GLYPH_MAX_W = 520;
export const GLYPH_MIN_H = 260;
export const GLYPH_MAX_H = 760;

export const DEFAULT_W = 316;
export const DEFAULT_H = 470;
export const EDGE = 8;
/** Enough for its handle and a row of symbols. */
const LEAST_H = 140;
/** Stays for the field in a low window, below a chart's allergy. */
const FIELD_H = 180;

export type Size = { w: number; h: number };
export type Place = { x: number; y: number };
export type Panel = Size & Place;
/** As somebody has set it, perhaps in a bigger window. Null stands for the default. */
export type WishedSize = { w: number | null; h: number | null };
/** The visible part of the window. `top` is above 0 where a phone's keyboard has pushed the page up. */
export type View = { top: number; width: number; height: number };

const hold = (value: number, min: number, max: number) => Math.max(min, Math.min(value, Math.max(min, max)));

export function fitSize(wished: WishedSize, view: View): Size {
  const w = wished.w ?? DEFAULT_W;
  const h = wished.h ?? DEFAULT_H;
  return {
    w: Math.round(hold(w, GLYPH_MIN_W, Math.min(GLYPH_MAX_W, view.width - 2 * EDGE))),
    h: Math.round(hold(h, GLYPH_MIN_H, Math.min(GLYPH_MAX_H, view.height - 2 * EDGE))),
  };
}

export function fitPlace({ x, y }: Place, { w, h }: Size, view: View): Place {
  return {
    x: hold(x, EDGE, view.width - w - EDGE),
    y: hold(y, view.top + EDGE, view.top + view.height - h - EDGE),
  };
}

/** It opens where it was left, if there is room for it, else in the middle under the app's header. */
export function openingPlace(left: Place | null, size: Size, view: View, headerHeight: number): Place {
  const hasRoom =
    left && left.x <= view.width - size.w - EDGE && left.y <= view.top + view.height - size.h - EDGE;
  const middle = { x: (view.width - size.w) / 2, y: view.top + headerHeight + EDGE };
  return fitPlace(hasRoom ? left : middle, size, view);
}

type Box = Pick<DOMRect, "left" | "top" | "right" | "bottom">;

/**
 * The place nearest to `wanted` that leaves the field free: beside, below or above it. The panel gets smaller where
 * there is not enough room, and null means that it would get too small to work with.
 */
export function placeBeside(field: Box, wanted: Panel, view: View, leastH = LEAST_H): Panel | null {
  const [top, bottom] = [view.top + EDGE, view.top + view.height - EDGE];
  const all = { left: EDGE, top, right: view.width - EDGE, bottom };
  const rooms: Box[] = [
    { ...all, left: Math.max(all.left, field.right + EDGE) },
    { ...all, right: Math.min(all.right, field.left - EDGE) },
    { ...all, top: Math.max(all.top, field.bottom + EDGE) },
    { ...all, bottom: Math.min(all.bottom, field.top - EDGE) },
  ];
  let best: Panel | null = null;
  let leastLoss = Number.POSITIVE_INFINITY;
  for (const room of rooms) {
    const w = Math.min(wanted.w, Math.floor(room.right - room.left));
    const h = Math.min(wanted.h, Math.floor(room.bottom - room.top));
    const x = hold(wanted.x, room.left, room.right - w);
    const y = hold(wanted.y, room.top, room.bottom - h);
    // keeping its size matters more than staying near
    const loss = wanted.w * wanted.h - w * h + Math.abs(x - wanted.x) + Math.abs(y - wanted.y);
    if (w < GLYPH_MIN_W || h < leastH || loss >= leastLoss) continue;
    best = { x, y, w, h };
    leastLoss = loss;
  }
  return best;
}

/**
 * How far the page has to scroll for a panel of the least full height below the field or, near the page's end, where
 * it can't scroll on, above it. In a low window the panel is lower.
 */
export function scrollForRoom(field: Box, view: View, scrollable: number): number {
  const room = Math.max(LEAST_H, Math.min(GLYPH_MIN_H, view.height - FIELD_H)) + 2 * EDGE;
  const up = field.bottom + room - view.top - view.height;
  return up <= scrollable ? up : field.top - room - view.top;
}

export function visibleView(): View {
  const { innerWidth: width, innerHeight: height, visualViewport: seen } = window;
  const isCovered = seen && seen.scale < 1.05 && height - seen.height > 100;
  return isCovered ? { top: seen.offsetTop, width, height: seen.height } : { top: 0, width, height };
}

export function appHeaderHeight(): number {
  const header = document.querySelector('[data-role="app-header"]');
  if (header) return Math.ceil(header.getBoundingClientRect().height);
  const declared = getComputedStyle(document.documentElement).getPropertyValue("--hdr-h");
  const height = Number.parseInt(declared, 10);
  return Number.isNaN(height) ? 64 : height;
}
