// The paper for what is written. A prescription is one page: A5, or A4 as soon as it doesn't fit there, and smaller letters
// when that isn't enough. It is measured as it will be printed, so a phone chooses the same paper as a wide screen.
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { PAPERS, type Paper, TOP_MM } from "../frame/paper-sizes.ts";

/** What stands on the paper only on the screen. */
const NOT_PRINTED =
  "button, input, select, textarea, [data-print-hide], [data-rx-optional], [data-rx-actions]";

/** Printers round a little differently from screens. */
const RESERVE_MM = 1;
const STEP = 0.02;
/** Measuring takes a slow phone longer than a letter may take, so it waits until nobody types. */
const PAUSE_MS = 200;

export function usePaperFit(isReport: boolean) {
  const [body, setBody] = useState<HTMLElement | null>(null);
  // It stays on A4, also when the text gets shorter: the paper must not jump while somebody types.
  const [outgrewA5, setOutgrown] = useState(false);
  const [zoom, setZoom] = useState(1);
  const paper: Paper = isReport || outgrewA5 ? "A4" : "A5";

  function measure(): void {
    const fitting = body && !isReport ? fittingZoom(body, paper) : 1;
    // Letters of another font may need more room.
    if (document.fonts.status === "loading") return;
    if (paper === "A5" && fitting < 1) setOutgrown(true);
    else setZoom(fitting);
  }
  const latest = useRef(measure);
  latest.current = measure;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another paper is measured at once
  useLayoutEffect(() => latest.current(), [body, paper, isReport]);

  useEffect(() => {
    const timer = setTimeout(() => latest.current(), PAUSE_MS);
    return () => clearTimeout(timer);
  });

  useEffect(() => {
    const now = () => flushSync(() => latest.current());
    document.fonts.addEventListener("loadingdone", now);
    window.addEventListener("beforeprint", now);
    return () => {
      document.fonts.removeEventListener("loadingdone", now);
      window.removeEventListener("beforeprint", now);
    };
  }, []);

  return { setBody, paper, zoom };
}

/** The greatest zoom, at most 1, at which everything stands on one page. */
function fittingZoom(body: HTMLElement, paper: Paper): number {
  const { widthMm, heightMm, marginMm } = PAPERS[paper];
  const page = document.createElement("div");
  page.style.cssText = `position: absolute; visibility: hidden; width: ${widthMm - 2 * marginMm}mm`;
  const room = document.createElement("div");
  room.style.height = `${heightMm - TOP_MM - marginMm - RESERVE_MM}mm`;
  const copy = body.cloneNode(true) as HTMLElement;
  for (const element of copy.querySelectorAll(NOT_PRINTED)) element.remove();
  const content = document.createElement("div");
  content.append(copy);
  page.append(room, content);
  body.after(page);
  const fitsAt = (zoom: number): boolean => {
    copy.style.zoom = `${zoom}`;
    return content.offsetHeight <= room.offsetHeight;
  };
  let [fitting, tooLarge] = fitsAt(1) ? [1, 1] : [0, 1];
  while (tooLarge - fitting > STEP) {
    const middle = (fitting + tooLarge) / 2;
    if (fitsAt(middle)) fitting = middle;
    else tooLarge = middle;
  }
  page.remove();
  return fitting;
}
