// Icons that the deck and the sections share.
import { type IconShape, SCREEN_ICONS } from "../../workspace/layout/NavIcon.tsx";

export const GLOBE: IconShape = SCREEN_ICONS.superadmin;
export const PHONE: IconShape = {
  rect: { x: 6.5, y: 3, width: 11, height: 18, rx: 2.5 },
  paths: ["M10.5 17.5h3"],
};
