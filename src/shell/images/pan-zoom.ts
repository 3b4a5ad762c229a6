// How a picture is zoomed and moved in a viewer. All lengths are in screen pixels, all points relative to the middle of
// the viewport. A point p of the fitted picture, relative to its own middle, shows at (`x`, `y`) + `scale` · p.
export type Size = { width: number; height: number };
export type Point = { x: number; y: number };
export type View = Point & { scale: number };

/** The whole picture. */
export const FITTED: View = { scale: 1, x: 0, y: 0 };

export const MAX_SCALE = 8;
const DOUBLE_TAP_SCALE = 2.5;

/** Whether the whole picture shows, or nearly so. */
export const isWhole = (scale: number): boolean => scale <= 1.01;

const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** The largest size at which the picture fits in. Small pictures are enlarged. A size of 0 is not known yet. */
export function fitInto(picture: Size, viewport: Size): Size {
  if (!picture.width || !viewport.width) return picture;
  const factor = Math.min(viewport.width / picture.width, viewport.height / picture.height);
  return { width: picture.width * factor, height: picture.height * factor };
}

/** Keeps the picture in reach: at any scale it can be pushed a quarter of its fitted size beyond its edge. */
export function inReach({ scale, x, y }: View, fitted: Size): View {
  const kept = within(scale, 1, MAX_SCALE);
  const limit = (length: number) => (length * kept - length) / 2 + length / 4;
  const [mostX, mostY] = [limit(fitted.width), limit(fitted.height)];
  return { scale: kept, x: within(x, -mostX, mostX), y: within(y, -mostY, mostY) };
}

/** What lay at `from` comes to `to`, as two fingers pull it there. */
export function pull(view: View, scale: number, from: Point, to: Point, fitted: Size): View {
  const kept = within(scale, 1, MAX_SCALE);
  const ratio = kept / view.scale;
  const moved = { x: to.x - (from.x - view.x) * ratio, y: to.y - (from.y - view.y) * ratio };
  return inReach({ scale: kept, ...moved }, fitted);
}

/** What lies under `point` stays there, until the whole picture shows again. */
export function zoomAt(view: View, scale: number, point: Point, fitted: Size): View {
  const kept = within(scale, 1, MAX_SCALE);
  if (kept === view.scale) return view;
  return kept < view.scale && isWhole(kept) ? FITTED : pull(view, kept, point, point, fitted);
}

/** By notches of a mouse wheel. A touchpad turns it by many small parts of a notch. */
export const zoomByWheel = (view: View, notches: number, point: Point, fitted: Size): View =>
  zoomAt(view, view.scale * 1.18 ** -notches, point, fitted);

/** A double tap or double click brings a part closer, or shows the whole picture again. */
export const zoomByDoubleTap = (view: View, point: Point, fitted: Size): View =>
  view.scale > 1.1 ? FITTED : zoomAt(FITTED, DOUBLE_TAP_SCALE, point, fitted);

/** For the style of the element that has the fitted size and stands in the middle of the viewport. */
export const transformOf = ({ scale, x, y }: View): string => `translate(${x}px, ${y}px) scale(${scale})`;
