// The marks that staff have put on an image, drawn over it.
import { cloneElement, type ReactElement, type SVGProps } from "react";
import { LONGEST_MARK, type MarkShape } from "../../data/records/media.ts";
import { directionOf } from "../../kit/text-language.ts";
import styles from "./AnnotationLayer.module.css";
import { MARK_COLORS } from "./mark-colors.ts";

export type AnnotationLayerProps = {
  shapes: readonly MarkShape[];
  /** The image's natural width and height. */
  nw: number;
  nh: number;
  /** How wide a line is at least, in pixels of the image. */
  thinnest?: number;
};

/** Fills its positioned parent as an image with `object-fit: cover` does. */
export function AnnotationLayer({ shapes, nw, nh, thinnest = 1 }: AnnotationLayerProps) {
  if (!nw || !nh) return null;
  return (
    <svg
      className={styles.layer}
      viewBox={`0 0 ${nw} ${nh}`}
      preserveAspectRatio="xMidYMid slice"
      aria-hidden="true"
    >
      {shapes.map((shape, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: marks have no identity of their own, and hold no state
        <Mark key={place} shape={shape} nw={nw} nh={nh} thinnest={thinnest} />
      ))}
    </svg>
  );
}

type MarkProps = { shape: MarkShape; nw: number; nh: number; thinnest: number };

/** Draws nothing when a field of its kind is missing. */
function Mark({ shape, nw, nh, thinnest }: MarkProps) {
  const color = MARK_COLORS[shape.color] ?? MARK_COLORS.ink;
  const width = Math.max(thinnest, (shape.w || 0.004) * nw);
  /** The same line lies beneath it, a little wider, in a colour that stands out from it. So it shows on any picture. */
  const stroke = (line: ReactElement<SVGProps<SVGElement>>) => (
    <g>
      {cloneElement(line, { className: styles.edge, strokeWidth: 1.8 * width })}
      {cloneElement(line, { stroke: color, strokeWidth: width })}
    </g>
  );
  const { kind, pts = [], from = NOWHERE, to = NOWHERE } = shape;
  const { cx = NaN, cy = NaN, rx = NaN, ry = NaN, x = NaN, y = NaN, text } = shape;

  if (kind === "freehand" && pts.length > 1 && areNumbers(pts.flat())) {
    const points = pts.map(([x, y]) => `${(x * nw).toFixed(1)} ${(y * nh).toFixed(1)}`);
    return stroke(<path d={`M${points.join("L")}`} />);
  }
  if (kind === "arrow" && areNumbers([...from, ...to])) {
    const [tailX, tailY, tipX, tipY] = [from[0] * nw, from[1] * nh, to[0] * nw, to[1] * nh];
    const back = Math.atan2(tipY - tailY, tipX - tailX) + Math.PI;
    const head = [back - 0.45, back + 0.45].map(
      (angle) => `M${tipX} ${tipY}l${3.2 * width * Math.cos(angle)} ${3.2 * width * Math.sin(angle)}`,
    );
    return stroke(<path d={`M${tailX} ${tailY}L${tipX} ${tipY}${head.join("")}`} />);
  }
  if (kind === "ellipse" && areNumbers([cx, cy, rx, ry])) {
    const radii = { rx: Math.max(1, rx * nw), ry: Math.max(1, ry * nh) };
    return stroke(<ellipse cx={cx * nw} cy={cy * nh} {...radii} />);
  }
  if (kind === "text" && text && areNumbers([x, y])) {
    const size = Math.max(8, (shape.size || 0.03) * nw);
    return (
      <text
        x={x * nw}
        y={y * nh}
        direction={directionOf(text)}
        fill={color}
        fontSize={size}
        strokeWidth={size / 14}
      >
        {text.slice(0, LONGEST_MARK)}
      </text>
    );
  }
  return null;
}

const NOWHERE = [NaN, NaN] as const;
const areNumbers = (values: readonly unknown[]) => values.every(Number.isFinite);
