import type { IconName } from "../../../../../kit/Icon.tsx";
import type { Tool } from "./drawing.ts";

/** A mark in the list has the icon of the tool that drew it. */
export const TOOL_ICONS: Record<Tool, IconName> = {
  freehand: "pencil",
  arrow: "arrow",
  ellipse: "ellipse",
  text: "letters",
};
