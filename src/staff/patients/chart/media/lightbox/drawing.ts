// How a mark grows under a finger or the mouse. Its points are fractions of the picture, so it sits on the same place at
// any zoom and on any screen. What is too small to have been meant is no mark.
import { LONGEST_MARK, type MarkShape } from "../../../../../data/records/media.ts";

export type Tool = MarkShape["kind"];
/** Fractions of the picture's width and height. */
export type PicturePoint = [x: number, y: number];
export type PenSize = "s" | "m" | "l";
export type Pen = { color: MarkShape["color"]; size: PenSize };

/** How thick a line is, and how high a label's letters are, as fractions of the picture's width. */
const SIZES: Record<PenSize, { line: number; label: number }> = {
  s: { line: 0.003, label: 0.025 },
  m: { line: 0.006, label: 0.035 },
  l: { line: 0.012, label: 0.06 },
};

const LEAST_STEP = 0.003;
const MAX_POINTS = 600;
const LEAST_LENGTH = 0.004;

/** Where on the picture the pointer is; null beside it. `shown` is the picture's place on the screen, zoomed as it is. */
export function pointOn(
  shown: Pick<DOMRect, "left" | "top" | "width" | "height">,
  pointer: { clientX: number; clientY: number },
): PicturePoint | null {
  const x = (pointer.clientX - shown.left) / shown.width;
  const y = (pointer.clientY - shown.top) / shown.height;
  return x >= 0 && x <= 1 && y >= 0 && y <= 1 ? [x, y] : null;
}

const inkOf = ({ color, size }: Pen) => ({ color, w: SIZES[size].line });

export function beginMark(kind: Exclude<Tool, "text">, at: PicturePoint, pen: Pen): MarkShape {
  const ink = inkOf(pen);
  if (kind === "freehand") return { kind, ...ink, pts: [at] };
  if (kind === "arrow") return { kind, ...ink, from: at, to: at };
  return { kind, ...ink, cx: at[0], cy: at[1], rx: 0, ry: 0 };
}

/** The same mark when the pointer has come to `at`. A circle grows around the point where it began. */
export function drawTo(mark: MarkShape, at: PicturePoint): MarkShape {
  const { pts, from, cx, cy } = mark;
  if (pts) {
    const last = pts.at(-1);
    const isStep = !last || distance(last, at) >= LEAST_STEP;
    return isStep && pts.length < MAX_POINTS ? { ...mark, pts: [...pts, at] } : mark;
  }
  if (from) return { ...mark, to: at };
  if (cx === undefined || cy === undefined) return mark;
  return { ...mark, rx: Math.abs(at[0] - cx), ry: Math.abs(at[1] - cy) };
}

/** False for a tap, or for a finger that has hardly moved. */
export function isMeant({ pts, from, to, rx = 0, ry = 0 }: MarkShape): boolean {
  if (pts) return pts.length > 1;
  if (from && to) return distance(from, to) >= LEAST_LENGTH;
  return Math.min(rx, ry) >= LEAST_LENGTH;
}

/** `at` is where the label's first line of writing begins. Null when nothing was typed. */
export function labelMark(typed: string, [x, y]: PicturePoint, pen: Pen): MarkShape | null {
  const text = typed.trim().slice(0, LONGEST_MARK);
  return text ? { kind: "text", ...inkOf(pen), x, y, text, size: SIZES[pen.size].label } : null;
}

const distance = (one: PicturePoint, other: PicturePoint) => Math.hypot(one[0] - other[0], one[1] - other[1]);
