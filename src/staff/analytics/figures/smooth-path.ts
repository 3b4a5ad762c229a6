// A smooth line through points, as the path of a drawing that is 100 high. It never swings beyond top and bottom.
export type Point = { x: number; y: number };

const write = ({ x, y }: Point) => `${x.toFixed(2)} ${y.toFixed(2)}`;

const withinDrawing = (y: number) => Math.min(100, Math.max(0, y));

export function smoothPath(points: Point[]): string {
  const at = (index: number) => points[Math.min(points.length - 1, Math.max(0, index))] as Point;
  /** Where the line heads from a point: a sixth of the way between its neighbours, forwards or backwards. */
  const control = (index: number, way: 1 | -1): Point => ({
    x: at(index).x + (way * (at(index + 1).x - at(index - 1).x)) / 6,
    y: withinDrawing(at(index).y + (way * (at(index + 1).y - at(index - 1).y)) / 6),
  });
  return points
    .map((point, index) =>
      index === 0
        ? `M${write(point)}`
        : ` C${[control(index - 1, 1), control(index, -1), point].map(write).join(", ")}`,
    )
    .join("");
}

/** What lies between the line and the bottom. */
export function areaBelow(line: string, points: Point[]): string {
  const [first, last] = [points[0], points.at(-1)];
  return first && last ? `${line} L${last.x.toFixed(2)} 100 L${first.x.toFixed(2)} 100 Z` : "";
}
