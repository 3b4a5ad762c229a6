// Turns a picked file into the bytes that are sent, and a film into a picture that stands for it.
import { withinTime } from "../../data/requests/within-time.ts";

export type PreparedUpload = { blob: Blob; bytes: number };

type Limits = { maxEdge?: number; quality?: number };

/**
 * Smaller, as WebP, and upright as the phone was held. A picture that this browser can't decode stays as it is; the
 * blob's type always says what it holds.
 */
export async function compressImage(
  file: File,
  { maxEdge = 1920, quality = 0.85 }: Limits = {},
): Promise<PreparedUpload> {
  const canvas = await smaller(file, maxEdge).catch(() => null);
  if (!canvas) return passThrough(file);
  const blob = await encoded(canvas, file.type, quality);
  release(canvas);
  return blob ? { blob, bytes: blob.size } : passThrough(file);
}

export const passThrough = (file: File): PreparedUpload => ({ blob: file, bytes: file.size });

/** Agreed name. Null where the browser can't make one. The caller revokes it. */
export function objectUrl(blob: Blob): string | null {
  try {
    return URL.createObjectURL(blob);
  } catch {
    return null;
  }
}

async function smaller(file: File, maxEdge: number): Promise<HTMLCanvasElement> {
  const picture = await createImageBitmap(file);
  try {
    const { width, height } = picture;
    return drawn(picture, width, height, maxEdge / Math.max(width, height));
  } finally {
    picture.close();
  }
}

/** Browsers that can't write WebP write PNG instead. A photo would be several times as large in it as in JPEG. */
async function encoded(canvas: HTMLCanvasElement, pickedType: string, quality: number): Promise<Blob | null> {
  const write = (type: string) => new Promise<Blob | null>((done) => canvas.toBlob(done, type, quality));
  const blob = await write("image/webp");
  return blob?.type !== "image/webp" && pickedType === "image/jpeg" ? write(pickedType) : blob;
}

function drawn(picture: CanvasImageSource, width: number, height: number, scale: number): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  const shrink = Math.min(1, scale);
  canvas.width = Math.max(1, Math.round(width * shrink));
  canvas.height = Math.max(1, Math.round(height * shrink));
  const context = canvas.getContext("2d");
  if (!context) throw new Error("no canvas");
  context.imageSmoothingQuality = "high";
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return canvas;
}

/** Phones give a page little memory for canvases, and free it late. */
function release(canvas: HTMLCanvasElement): void {
  canvas.width = 0;
  canvas.height = 0;
}

const DRAWN_WITHIN_MS = 500;
const POSTER_WITHIN_MS = 4000;
const POSTER_WIDTH = 640;

/**
 * A frame near the start as a data address, WebP if the browser can write it. Null when there is none within 4 seconds, or when
 * the browser plays only the film's sound.
 */
export async function videoPoster(file: File): Promise<string | null> {
  const source = objectUrl(file);
  if (!source) return null;
  const video = document.createElement("video");
  const happens = (event: string) =>
    new Promise<Event>((done) => video.addEventListener(event, done, { once: true }));

  const findFrame = async () => {
    Object.assign(video, { muted: true, playsInline: true, preload: "metadata", src: source });
    // iPhones load the first frame only when somebody plays the film or looks for a place in it.
    await happens("loadedmetadata");
    const { videoWidth: width, videoHeight: height } = video;
    if (!width) return null;
    const isDrawn = new Promise<unknown>((done) => video.requestVideoFrameCallback?.(done));
    video.currentTime = Math.min(0.3, (video.duration || 1) / 2);
    await happens("seeked");
    // Until the frame is drawn, a canvas may get a black one. Not every browser tells when.
    await withinTime(isDrawn, DRAWN_WITHIN_MS).catch(() => {});
    const canvas = drawn(video, width, height, POSTER_WIDTH / width);
    const webp = canvas.toDataURL("image/webp", 0.7);
    const poster = webp.startsWith("data:image/webp") ? webp : canvas.toDataURL("image/jpeg", 0.7);
    release(canvas);
    return poster;
  };
  try {
    const noFrame = happens("error").then(() => null);
    return await withinTime(Promise.race([findFrame(), noFrame]), POSTER_WITHIN_MS);
  } catch {
    return null;
  } finally {
    video.removeAttribute("src");
    video.load();
    URL.revokeObjectURL(source);
  }
}
