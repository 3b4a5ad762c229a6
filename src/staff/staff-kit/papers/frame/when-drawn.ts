import { withinTime } from "../../../../data/requests/within-time.ts";

/** An image on a slow line is left out rather than holding up the printer. */
export const IMAGE_PATIENCE_MS = 5000;

/** Resolves once the paper is drawn with its fonts and images. */
export async function whenDrawn(): Promise<void> {
  const images = [...document.querySelectorAll<HTMLImageElement>("[data-paper-sheet] img")];
  const drawn = Promise.all([document.fonts.ready, ...images.map((image) => image.decode().catch(() => {}))]);
  await withinTime(drawn, IMAGE_PATIENCE_MS).catch(() => {});
  // What stands in for an image that failed needs a moment to show.
  await new Promise((resolve) => setTimeout(resolve, 0));
}
