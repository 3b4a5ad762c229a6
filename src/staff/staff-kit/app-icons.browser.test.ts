/*
 * Checks in a real browser that a logo turns into two square icons, and that these are uploaded
 * and then named in the brand. `logo` paints a red picture, the code under test draws it into the
 * icons, and `look` reads their pixels back to find where the red lies. The upload tests answer
 * requests from a script and look at the ones that were sent, in their order.
 */
import { afterEach, expect, test, vi } from "vitest";
import { json, lines, scriptFetch, status } from "../../data/requests/fetch-fixture.ts";
import { refreshAppIconsFromLogo, renderAppIcons } from "./app-icons.ts";

// Runs after a failed test too, so that one which stops halfway doesn't leave `createImageBitmap`
// undefined for the next.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const context = (width: number, height: number) =>
  new OffscreenCanvas(width, height).getContext("2d") as OffscreenCanvasRenderingContext2D;

/** All red. */
function logo(width: number, height: number): Promise<Blob> {
  const paint = context(width, height);
  paint.fillStyle = "red";
  paint.fillRect(0, 0, width, height);
  return paint.canvas.convertToBlob();
}

/** The icon's size, and where in it the logo lies: width and height, left and top. */
async function look(icon: File | undefined) {
  const bitmap = await createImageBitmap(icon as File);
  const { width, height } = bitmap;
  const paint = context(width, height);
  paint.drawImage(bitmap, 0, 0);
  const { data } = paint.getImageData(0, 0, width, height);
  // Each pixel has four bytes, the last of them its opacity. The clear margin has 0 there and
  // drops out.
  const painted = [...Array(width * height).keys()].filter((pixel) => data[4 * pixel + 3]);
  // Pixels are counted row by row: in an icon 192 wide, pixel 400 is in column 16 of row 2.
  const [xs, ys] = [painted.map((pixel) => pixel % width), painted.map((pixel) => Math.floor(pixel / width))];
  // Reduced, not spread into `Math.min`: a large icon has over 100,000 painted pixels, which can
  // be more arguments than a call takes.
  const least = (all: number[]) => all.reduce((one, other) => Math.min(one, other));
  // Both ends count, hence the 1: columns 12 to 180 are 169 wide.
  const span = (all: number[]) => all.reduce((one, other) => Math.max(one, other)) - least(all) + 1;
  return { icon: [width, height], logo: [span(xs), span(ys), least(xs), least(ys)] };
}

/**
 * For 1000 × 500 in 192, the box is 0.88 × 192 = 168.96, so the scale is 0.16896 and the sides
 * round to 169 and 84. The margins are 11.5, rounded to 12, and 54. The logo of 100 × 100 fits as
 * it is and keeps its size.
 */
const figures: [size: [number, number], in192: number[], in512: number[]][] = [
  [
    [1000, 500],
    [169, 84, 12, 54],
    [451, 225, 31, 144],
  ],
  [
    [100, 100],
    [100, 100, 46, 46],
    [100, 100, 206, 206],
  ],
  [
    [300, 1200],
    [42, 169, 75, 12],
    [113, 451, 200, 31],
  ],
];

test.each(figures)(
  "a logo of %j pixels stands in the middle of the icons, never enlarged",
  async (size, in192, in512) => {
    const icons = await renderAppIcons(await logo(...size));
    expect([icons?.i192.name, icons?.i512.name]).toEqual(["app-icon-192.png", "app-icon-512.png"]);
    expect(await look(icons?.i192)).toEqual({ icon: [192, 192], logo: in192 });
    expect(await look(icons?.i512)).toEqual({ icon: [512, 512], logo: in512 });
  },
);

test("a browser that can't make a bitmap of a file draws the same icons", async () => {
  const file = await logo(1000, 500);
  const makeBitmap = createImageBitmap;
  vi.stubGlobal("createImageBitmap", undefined);
  const icons = await renderAppIcons(file);
  expect(await renderAppIcons(new Blob(["no picture"]))).toBeNull();
  // `look` needs the function as well, so it has to be back before the icon is read.
  vi.stubGlobal("createImageBitmap", makeBitmap);
  expect(await look(icons?.i192)).toEqual({ icon: [192, 192], logo: [169, 84, 12, 54] });
});

const CONTENT = "/api/staff/site-content";

test("both icons are uploaded as parts of the logo, and the brand names them", async () => {
  const sent = scriptFetch(({ method, url, init, before }) => {
    if (method !== "POST") return json({});
    const { asset, contentType } = JSON.parse(String(init?.body));
    // An upload that isn't declared as a logo gets a 400, and the refresh would then answer false.
    // `before` gives each upload an id of its own.
    return asset === "logo" && url.endsWith("/media/sign-upload")
      ? json({ url: `/put/${before}`, contentType, mediaId: `icon-${before}` })
      : status(400);
  });
  expect(await refreshAppIconsFromLogo(await logo(10, 10))).toBe(true);
  expect(lines(sent).at(-1)).toBe(`PATCH ${CONTENT}/brand`);
  const { iconMedia } = JSON.parse(String(sent.at(-1)?.init?.body));
  // Sorted, because the two uploads run at the same time and either may be first.
  expect(Object.values(iconMedia).sort()).toEqual(["icon-0", "icon-1"]);
});

test("without icons the logo's upload goes on, and the brand isn't told of any", async () => {
  const sent = scriptFetch(() => status(507));
  expect(await refreshAppIconsFromLogo(new Blob(["no picture"]))).toBe(false);
  // Drawing fails before anything is uploaded, so no request goes out.
  expect(sent).toEqual([]);
  // This logo can be drawn, but its uploads are refused, which ends the refresh before the brand
  // is patched.
  expect(await refreshAppIconsFromLogo(await logo(10, 10))).toBe(false);
  expect(lines(sent)).not.toContain(`PATCH ${CONTENT}/brand`);
});
