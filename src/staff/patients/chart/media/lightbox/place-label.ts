// Where a label is written: at the pressed place, or further inwards when its letters would run over the edge of the
// picture, where nobody could read them.
import type { MarkShape } from "../../../../../data/records/media.ts";
import { directionOf } from "../../../../../kit/text-language.ts";

/** How far letters reach below the line, as a part of their size. */
const BELOW_LINE = 0.3;

export function placeLabel(label: MarkShape, picture: HTMLElement): MarkShape {
  const { text = "", size = 0, x = 0, y = 0 } = label;
  const { width, height } = picture.getBoundingClientRect();
  const length = lengthOf(text, getComputedStyle(picture).fontFamily) * size;
  const letters = (size * width) / height;
  return {
    ...label,
    x: directionOf(text) === "rtl" ? Math.max(x, Math.min(1, length)) : Math.min(x, Math.max(0, 1 - length)),
    y: Math.min(Math.max(y, letters), 1 - letters * BELOW_LINE),
  };
}

/** As a multiple of the letters' size. */
function lengthOf(text: string, font: string): number {
  const ruler = document.createElement("canvas").getContext("2d");
  if (!ruler) return 0;
  ruler.font = `700 100px ${font}`;
  return ruler.measureText(text).width / 100;
}
