/*
 * Line drawings kept as plain data, to be drawn by whatever takes an `IconShape`. A shape combines
 * a circle, a rect and path strings as it needs them, with coordinates between 0 and 24. `EYE_OFF`
 * is derived from `EYE`, so a change to the eye shows in both.
 */
import type { IconShape } from "../workspace/layout/NavIcon.tsx";

export const EYE: IconShape = {
  circle: { cx: 12, cy: 12, r: 2.75 },
  paths: [
    "M2.75 12C5 7.75 8.25 5.75 12 5.75S19 7.75 21.25 12C19 16.25 15.75 18.25 12 18.25S5 16.25 2.75 12Z",
  ],
};
export const STAR: IconShape = {
  paths: ["m12 3.5 2.6 5.3 5.9.9-4.25 4.1 1 5.85L12 16.9l-5.25 2.75 1-5.85L3.5 9.7l5.9-.9Z"],
};
export const TABLE: IconShape = {
  rect: { x: 3.5, y: 4.5, width: 17, height: 15, rx: 2 },
  paths: ["M3.5 9.5h17M3.5 14.5h17M9.5 9.5v10"],
};
export const PEOPLE: IconShape = {
  circle: { cx: 9, cy: 8, r: 3.25 },
  paths: ["M3 19.5a6 6 0 0 1 12 0", "M15.5 5a3.25 3.25 0 0 1 0 6M17.5 14a6 6 0 0 1 3.5 5.5"],
};
export const BESIDE: IconShape = { paths: ["M4 5h6.5v14H4ZM13.5 5H20v14h-6.5Z"] };
export const PICTURE: IconShape = {
  rect: { x: 3.5, y: 4.5, width: 17, height: 15, rx: 2.5 },
  circle: { cx: 8.75, cy: 9.5, r: 1.5 },
  paths: ["m4 17.5 5-4.5 3 2.5 4-4 4.5 4"],
};
/**
 * Spreads into a new array, so the slash isn't added to `EYE` itself. `?? []` is there because
 * `IconShape` lets `paths` be absent.
 */
export const EYE_OFF: IconShape = { ...EYE, paths: [...(EYE.paths ?? []), "M4.5 4.5l15 15"] };
/**
 * Strokes of 0.01 are there for their caps: drawn with round ones, they look like three dots.
 */
export const MORE: IconShape = { paths: ["M5.5 12h.01M12 12h.01M18.5 12h.01"] };
export const BIN: IconShape = {
  paths: ["M4.5 6.5h15M9.5 6.5v-3h5v3", "M6.5 6.5l1 14h9l1-14M10 10.5v6M14 10.5v6"],
};
