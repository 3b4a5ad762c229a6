/*
 * Runs copyImage in a real browser with only the network answer and the clipboard's write
 * replaced, so the image is truly decoded and encoded. The stored picture is drawn here as an SVG
 * and asked for as WebP, so that a PNG on the clipboard has to come from copyImage's own
 * conversion.
 */
import { afterEach, expect, test, vi } from "vitest";
import { copyImage } from "./copy-image.ts";

afterEach(() => vi.restoreAllMocks());

const photo = '<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="900"><path d="M0 0H9V9Z"/></svg>';

async function pngOf(svg: string): Promise<Blob> {
  const image = new Image();
  image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await image.decode();
  const canvas = new OffscreenCanvas(image.naturalWidth, image.naturalHeight);
  canvas.getContext("2d")?.drawImage(image, 0, 0);
  return canvas.convertToBlob({ type: "image/webp" });
}

/** What the clipboard was given, which the test reads as a program would that pastes it. */
function watchClipboard() {
  // Waiting for the blob passes an error of the image on to copyImage's caller. Without it the
  // refused image would count as copied.
  const write = vi.spyOn(navigator.clipboard, "write").mockImplementation(async ([item]) => {
    await item?.getType("image/png");
  });
  return { write, png: () => write.mock.calls[0]?.[0][0]?.getType("image/png") };
}

test("the stored image is copied as a PNG of its full size, and asked for in the click itself", async () => {
  const file = await pngOf(photo);
  vi.spyOn(window, "fetch").mockResolvedValue(new Response(file));
  const { write, png } = watchClipboard();
  const copied = copyImage("/api/staff/media/m1/content");
  // Checked before anything is awaited: a write that came only after the image had loaded would
  // fail here.
  expect(write).toHaveBeenCalledOnce();
  await copied;
  const { width, height } = await createImageBitmap((await png()) as Blob);
  expect([width, height, (await png())?.type]).toEqual([1200, 900, "image/png"]);
});

test("an image that the clinic refuses is not copied", async () => {
  vi.spyOn(window, "fetch").mockResolvedValue(new Response("{}", { status: 404 }));
  watchClipboard();
  await expect(copyImage("/api/staff/media/m1/content")).rejects.toThrow();
});
