// How big the symbol panel may be and where it may stand. It keeps off the window's edges and, on a phone, above the
// on-screen keyboard.
export const GLYPH_MIN_W = 260;
export const GLYPH_MAX_W = 520;
export const GLYPH_MIN_H = 260;
export const GLYPH_MAX_H = 760;

export const DEFAULT_W = 316;
export const DEFAULT_H = 470;
const EDGE = 8;

export type Size = { w: number; h: number };
export type Place = { x: number; y: number };
/** As the person set it, perhaps in a bigger window; null where the default holds. */
export type WishedSize = { w: number | null; h: number | null };
/** What can be seen of the window; `top` is above 0 where the keyboard has pushed it up. */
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

/** Where it opens: where the person left it, if it has room there, else in the middle under the app's header. */
export function openingPlace(left: Place | null, size: Size, view: View, headerHeight: number): Place {
  const hasRoom =
    left && left.x <= view.width - size.w - EDGE && left.y <= view.top + view.height - size.h - EDGE;
  const middle = { x: (view.width - size.w) / 2, y: view.top + headerHeight + EDGE };
  return fitPlace(hasRoom ? left : middle, size, view);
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
