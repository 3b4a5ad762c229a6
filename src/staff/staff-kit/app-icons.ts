// Draws the icons of the clinic's app from its logo. Whoever uploads a logo calls `refreshAppIconsFromLogo` after it.
import { patchSiteBrand, uploadSiteMedia } from "../../data/api/site-content.ts";

type ImageSource = { width: number; height: number; drawable: CanvasImageSource; release: () => void };

/** How much of the icon's side the logo may fill. */
const FILLED = 0.88;

async function decodeImageSource(file: Blob): Promise<ImageSource> {
  if (typeof createImageBitmap === "function") {
    const bitmap = await createImageBitmap(file);
    return { width: bitmap.width, height: bitmap.height, drawable: bitmap, release: () => bitmap.close() };
  }
  const url = URL.createObjectURL(file);
  const release = () => URL.revokeObjectURL(url);
  const image = new Image();
  image.src = url;
  try {
    await image.decode();
  } catch {
    release();
    throw new Error("decode failed");
  }
  return { width: image.naturalWidth, height: image.naturalHeight, drawable: image, release };
}

/** The logo in the middle of a clear square, made smaller where it has to be, and never larger. */
async function renderSquareIcon(file: Blob, size: number): Promise<File> {
  const source = await decodeImageSource(file);
  try {
    const { width, height, drawable } = source;
    if (width === 0 || height === 0) throw new Error("empty image");
    const canvas = document.createElement("canvas");
    canvas.width = size;
    canvas.height = size;
    const context = canvas.getContext("2d");
    if (!context) throw new Error("no 2d context");
    const box = FILLED * size;
    const scale = Math.min(box / width, box / height, 1);
    const sides = [width, height].map((side) => Math.max(1, Math.round(side * scale))) as [number, number];
    const [x, y] = sides.map((side) => Math.round((size - side) / 2)) as [number, number];
    context.imageSmoothingEnabled = true;
    context.imageSmoothingQuality = "high";
    context.drawImage(drawable, x, y, ...sides);
    const png = await new Promise<Blob | null>((done) => canvas.toBlob(done, "image/png"));
    if (!png) throw new Error("encode failed");
    return new File([png], `app-icon-${size}.png`, { type: "image/png" });
  } finally {
    source.release();
  }
}

/** Null for a logo that can't be drawn. */
export const renderAppIcons = (logo: Blob): Promise<{ i192: File; i512: File } | null> =>
  Promise.all([renderSquareIcon(logo, 192), renderSquareIcon(logo, 512)]).then(
    ([i192, i512]) => ({ i192, i512 }),
    () => null,
  );

/** Answers whether the brand has the new icons. If not, its app has the platform's own: the logo is stored all the same. */
export async function refreshAppIconsFromLogo(logo: Blob): Promise<boolean> {
  const icons = await renderAppIcons(logo);
  if (!icons) return false;
  try {
    const [i192, i512] = await Promise.all([uploadIcon(icons.i192), uploadIcon(icons.i512)]);
    await patchSiteBrand({ iconMedia: { i192, i512 } });
    return true;
  } catch {
    return false;
  }
}

async function uploadIcon(icon: File): Promise<string> {
  const { mediaId, previewUrl } = await uploadSiteMedia(icon, "logo");
  URL.revokeObjectURL(previewUrl);
  return mediaId;
}
