// Draws the Arabic zero that pages and papers show: fonts have a dot there, which people overlook in sums and times. It is a
// TrueType font with this one letter. Run it when the shape changes: node scripts/draw-zero.ts
import { writeFileSync } from "node:fs";
import { join } from "node:path";

const FILE = join(import.meta.dirname, "../src/shell/boot/arabic-zero.ttf");
const NAME = "Tavrin Zero";
const ZERO = 0x0660;

// Thousandths of the font's size. The other digits of the Arabic font reach from 188 to 606.
const EM = 1000;
const ASCENT = 1085;
const DESCENT = -415;
const MIDDLE = 400;
const HALF = 170;
const BESIDE = 45;
const WIDTH = 2 * (HALF + BESIDE);
/** How much of each edge belongs to the rounded corners at its ends. */
const ROUNDED = 0.18;

type Point = { x: number; y: number };

const corners: Point[] = [
  { x: WIDTH / 2, y: MIDDLE + HALF },
  { x: WIDTH / 2 + HALF, y: MIDDLE },
  { x: WIDTH / 2, y: MIDDLE - HALF },
  { x: WIDTH / 2 - HALF, y: MIDDLE },
];
const between = (from: Point, to: Point): Point => ({
  x: Math.round(from.x + (to.x - from.x) * ROUNDED),
  y: Math.round(from.y + (to.y - from.y) * ROUNDED),
});
/** The line leaves the edge before each corner, bends towards the corner and meets the next edge. */
const outline = corners.flatMap((corner, at) => [
  between(corner, corners.at(at - 1) as Point),
  corner,
  between(corner, corners[(at + 1) % 4] as Point),
]);
const isOnLine = outline.map((_, at) => (at % 3 === 1 ? 0 : 1));

const steps = (axis: keyof Point) => outline.map((point, at) => point[axis] - (outline[at - 1]?.[axis] ?? 0));
const pairs = (bytes: number[]) =>
  bytes.flatMap((byte, at) => (at % 2 ? [] : [byte * 256 + (bytes[at + 1] ?? 0)]));
const nothing = (count: number): number[] => Array(count).fill(0);
const box = [WIDTH / 2 - HALF, MIDDLE - HALF, WIDTH / 2 + HALF, MIDDLE + HALF];
const letter = [1, ...box, outline.length - 1, 0, ...pairs(isOnLine), ...steps("x"), ...steps("y")];

/** Each table in numbers of 16 bits, in the order in which the format lists its fields. */
const tables: Record<string, number[]> = {
  "OS/2": [
    ...[0, WIDTH, 400, 5, ...nothing(9), 50, 300, ...nothing(14), ...pairs([...Buffer.from("TVRN")])],
    ...[0x40, ZERO, ZERO, ASCENT, DESCENT, 0, ASCENT, -DESCENT],
  ],
  cmap: [0, 1, 3, 1, 0, 12, 4, 32, 0, 4, 4, 1, 0, ZERO, 0xffff, 0, ZERO, 0xffff, 1 - ZERO, 1, 0, 0],
  glyf: letter,
  head: [1, 0, 1, 0, 0, 0, 0x5f0f, 0x3cf5, 0, EM, ...nothing(8), ...box, 0, 8, 2, 0, 0],
  hhea: [1, 0, ASCENT, DESCENT, 0, WIDTH, 0, 0, WIDTH - BESIDE, 1, ...nothing(7), 2],
  hmtx: [WIDTH, 0, WIDTH, BESIDE],
  loca: [0, 0, letter.length],
  maxp: [1, 0, 2, outline.length, 1, 0, 0, 1, ...nothing(8)],
  name: [0, 1, 18, 3, 1, 0x409, 6, NAME.length * 2, 0, ...Array.from(NAME, (sign) => sign.charCodeAt(0))],
  post: [3, 0, ...nothing(14)],
};

const bytesOf = (numbers: number[]) => Buffer.from(numbers.flatMap((number) => [number >> 8, number]));
const sumOf = (bytes: Buffer) => {
  let sum = 0;
  for (let at = 0; at < bytes.length; at += 4) sum = (sum + bytes.readUInt32BE(at)) >>> 0;
  return sum;
};

const count = Object.keys(tables).length;
const contents = Buffer.alloc(12 + 16 * count);
contents.set(bytesOf([1, 0, count, 128, 3, 16 * count - 128]));
const file = [contents];
let start = contents.length;
for (const [at, [tag, numbers]] of Object.entries(tables).entries()) {
  const bytes = bytesOf(numbers.length % 2 ? [...numbers, 0] : numbers);
  const entry = contents.subarray(12 + 16 * at);
  entry.write(tag, "latin1");
  entry.writeUInt32BE(sumOf(bytes), 4);
  entry.writeUInt32BE(start, 8);
  entry.writeUInt32BE(numbers.length * 2, 12);
  file.push(bytes);
  start += bytes.length;
}
writeFileSync(FILE, Buffer.concat(file));
