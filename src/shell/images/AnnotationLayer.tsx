// The marks that staff have put on an image, drawn over it.
import type { MarkShape } from "../../data/records/media.ts";
import styles from "./AnnotationLayer.module.css";
import { MARK_COLORS } from "./mark-colors.ts";

/** `nw` and `nh`: the image's natural width and height. */
export type AnnotationLayerProps = { shapes: readonly MarkShape[]; nw: number; nh: number };

const MAX_LABEL = 300;

/** Fills its positioned parent as an image with `object-fit: cover` does. */
export function AnnotationLayer({ shapes, nw, nh }: AnnotationLayerProps) {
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
        <Mark key={place} shape={shape} nw={nw} nh={nh} />
      ))}
    </svg>
  );
}

/** Draws nothing when a field of its kind is missing. */
function Mark({ shape, nw, nh }: { shape: MarkShape; nw: number; nh: number }) {
  const color = MARK_COLORS[shape.color] ?? MARK_COLORS.ink;
  const width = Math.max(1, (shape.w || 0.004) * nw);
  const stroke = { stroke: color, strokeWidth: width };
  const { kind, pts = [], from = NOWHERE, to = NOWHERE } = shape;
  const { cx = NaN, cy = NaN, rx = NaN, ry = NaN, x = NaN, y = NaN, text } = shape;

  if (kind === "freehand" && pts.length > 1 && areNumbers(pts.flat())) {
    const points = pts.map(([x, y]) => `${(x * nw).toFixed(1)} ${(y * nh).toFixed(1)}`);
    return <path d={`M${points.join("L")}`} {...stroke} />;
  }
  if (kind === "arrow" && areNumbers([...from, ...to])) {
    const [tailX, tailY, tipX, tipY] = [from[0] * nw, from[1] * nh, to[0] * nw, to[1] * nh];
    const back = Math.atan2(tipY - tailY, tipX - tailX) + Math.PI;
    const head = [back - 0.45, back + 0.45].map(
      (angle) => `M${tipX} ${tipY}l${3.2 * width * Math.cos(angle)} ${3.2 * width * Math.sin(angle)}`,
    );
    return <path d={`M${tailX} ${tailY}L${tipX} ${tipY}${head.join("")}`} {...stroke} />;
  }
  if (kind === "ellipse" && areNumbers([cx, cy, rx, ry])) {
    const radii = { rx: Math.max(1, rx * nw), ry: Math.max(1, ry * nh) };
    return <ellipse cx={cx * nw} cy={cy * nh} {...radii} {...stroke} />;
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
        {text.slice(0, MAX_LABEL)}
      </text>
    );
  }
  return null;
}

const NOWHERE = [NaN, NaN] as const;
const areNumbers = (values: readonly unknown[]) => values.every(Number.isFinite);

/** The direction in which a label runs from its point, which its first letter decides, not the page. */
export const directionOf = (text: string): "rtl" | "ltr" =>
  /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u.test(text) ? "rtl" : "ltr";
