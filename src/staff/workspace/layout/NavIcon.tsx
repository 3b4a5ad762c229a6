// The icons of the screens and of the header.
import type { ScreenKey } from "../screens/screen-table.ts";

/**
 * Coordinates lie in the 24 × 24 `viewBox` of `NavIcon`. The parts can be combined; the circle is
 * drawn first, then the rect, then the paths in their order, so a later part lies over an earlier
 * one.
 */
export type IconShape = {
  circle?: { cx: number; cy: number; r: number };
  rect?: { x: number; y: number; width: number; height: number; rx: number };
  /**
   * Each string also serves as the React key of its path, so one shape must not hold the same path
   * twice.
   */
  paths?: readonly string[];
};

/**
 * Typed by `ScreenKey`, so the compiler asks for a shape here as soon as a screen is added.
 */
export const SCREEN_ICONS: Record<ScreenKey, IconShape> = {
  home: { paths: ["M3.5 11 12 4l8.5 7", "M6 9.5V20h12V9.5", "M10 20v-5.5h4V20"] },
  add: { circle: { cx: 10, cy: 8, r: 3.75 }, paths: ["M3 20a7 7 0 0 1 10.5-6", "M18 14v6M15 17h6"] },
  profiles: { rect: { x: 5, y: 3.5, width: 14, height: 17, rx: 2.5 }, paths: ["M9 8.5h6M9 12h6M9 15.5h6"] },
  reservations: {
    rect: { x: 3.5, y: 5.5, width: 17, height: 15, rx: 2.5 },
    paths: ["M3.5 10.5h17M8 3v4.5M16 3v4.5"],
  },
  finance: { paths: ["M6 3.5h12v17L16 19l-2 1.5-2-1.5-2 1.5L8 19l-2 1.5Z", "M9.5 8h5M9.5 12h5"] },
  analytics: { paths: ["M4 4v16h16", "M8 15.5l3.5-4.5 3 2.5L20 7"] },
  chats: {
    paths: [
      "M6 4.5h12A2.5 2.5 0 0 1 20.5 7v7a2.5 2.5 0 0 1-2.5 2.5h-6.5L7 20.5v-4H6A2.5 2.5 0 0 1 3.5 14V7A2.5 2.5 0 0 1 6 4.5Z",
    ],
  },
  siteadmin: { paths: ["M4 4h6.5v6.5H4ZM13.5 4H20v6.5h-6.5ZM4 13.5h6.5V20H4ZM13.5 13.5H20V20h-6.5Z"] },
  superadmin: {
    circle: { cx: 12, cy: 12, r: 8.5 },
    paths: ["M3.5 12h17M12 3.5c5 5 5 12 0 17-5-5-5-12 0-17Z"],
  },
  datasec: { paths: ["M12 3.5 19 6v5.5c0 4.2-2.8 7.4-7 9-4.2-1.6-7-4.8-7-9V6Z", "M9 12l2.2 2.2L15 10"] },
  settings: {
    circle: { cx: 12, cy: 12, r: 3 },
    paths: [
      "M10 5.4 10.3 3.2h3.4L14 5.4l1.2.5 1.9-1.3 2.3 2.3-1.3 1.9.5 1.2 2.2.3v3.4l-2.2.3-.5 1.2 1.3 1.9-2.3 2.3-1.9-1.3-1.2.5-.3 2.2h-3.4L10 18.6l-1.2-.5-1.9 1.3-2.3-2.3 1.3-1.9-.5-1.2-2.2-.3v-3.4L5.4 10l.5-1.2-1.3-1.9 2.3-2.3 1.9 1.3Z",
    ],
  },
  inventory: { paths: ["M12 3.5l8 4v9l-8 4-8-4v-9Z", "M4 7.5l8 4 8-4M12 11.5v9"] },
  invoices: { paths: ["M13.5 3.5H5.5v17h13v-12Z", "M13.5 3.5v5h5", "M9 12.5h6M9 16h6"] },
};

/** For the buttons of the header. */
export const BELL: IconShape = {
  paths: ["M5 17c1.3-1.3 1.5-3 1.5-6.5a5.5 5.5 0 0 1 11 0c0 3.5.2 5.2 1.5 6.5Z", "M10 20.5h4"],
};
/**
 * The tip is at x 8 and both ends are at 14.5, so it points to the left. `NavIcon` doesn't turn it
 * for right-to-left text.
 */
export const BACK: IconShape = { paths: ["M14.5 5.5 8 12l6.5 6.5"] };
export const DOWN: IconShape = { paths: ["M6.5 9.5 12 15l5.5-5.5"] };
export const SWAP: IconShape = {
  paths: ["M4 8.5h15M15.5 5 19 8.5 15.5 12", "M20 15.5H5M8.5 12 5 15.5 8.5 19"],
};
/** Signs out. Mirrored in Arabic. */
export const LEAVE: IconShape = { paths: ["M10 4H5.5v16H10", "M10 12h10M16.5 8.5 20 12l-3.5 3.5"] };

/**
 * The drawing is hidden from screen readers, so the element around it has to carry the name. Fill
 * and stroke aren't set here and are inherited from the surrounding styles. Without `paths`, the
 * empty default keeps `map` working.
 */
export function NavIcon({ circle, rect, paths = [] }: IconShape) {
  return (
    <svg width="22" height="22" viewBox="0 0 24 24" aria-hidden="true">
      {circle && <circle {...circle} />}
      {rect && <rect {...rect} />}
      {paths.map((path) => (
        <path key={path} d={path} />
      ))}
    </svg>
  );
}
