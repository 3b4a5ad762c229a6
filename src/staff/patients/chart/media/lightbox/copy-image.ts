// Puts an image on the clipboard, as it is stored and without marks. Every program can paste a PNG.
import { authedMediaFetch } from "../../../../../shell/images/authed-media.ts";

/** Browsers let pages without https copy text only. */
export const canCopyImages = (): boolean =>
  window.isSecureContext && typeof ClipboardItem !== "undefined" && "write" in (navigator.clipboard ?? {});

/** To be called in the click itself: browsers refuse the clipboard to a page that waits for the image first. */
export function copyImage(src: string): Promise<void> {
  const png = toPng(src);
  // When the clipboard refuses first, nothing else catches an error of the image.
  png.catch(() => {});
  return navigator.clipboard.write([new ClipboardItem({ "image/png": png })]);
}

async function toPng(src: string): Promise<Blob> {
  const response = await authedMediaFetch(src, { cache: "no-store" });
  if (!response.ok) throw new Error(`The image was refused: ${response.status}`);
  const bitmap = await createImageBitmap(await response.blob());
  const canvas = document.createElement("canvas");
  canvas.width = bitmap.width;
  canvas.height = bitmap.height;
  canvas.getContext("2d")?.drawImage(bitmap, 0, 0);
  bitmap.close();
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!png) throw new Error("The image could not be encoded");
  return png;
}
