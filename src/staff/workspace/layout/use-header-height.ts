// Measures the header. It is fixed, so that it stays in place while a dialog keeps the page from scrolling. Whatever
// has to begin below it reads its height from `--app-header-h`. In a low window it scrolls away and counts as 0 high.
import { type RefObject, useLayoutEffect, useState } from "react";

/** In pixels; 0 until measured. */
export function useHeaderHeight(header: RefObject<HTMLElement | null>): number {
  const [height, setHeight] = useState(0);
  useLayoutEffect(() => {
    const element = header.current;
    if (!element || typeof ResizeObserver === "undefined") return;
    let frame = 0;
    const measure = () => {
      frame = 0;
      const next = element.getBoundingClientRect().height;
      setHeight((last) => (next > 0 && Math.abs(next - last) >= 0.5 ? next : last));
    };
    const measureSoon = () => {
      frame ||= requestAnimationFrame(measure);
    };
    measureSoon();
    const sizes = new ResizeObserver(measureSoon);
    sizes.observe(element);
    window.addEventListener("resize", measureSoon);
    window.visualViewport?.addEventListener("resize", measureSoon);
    return () => {
      cancelAnimationFrame(frame);
      sizes.disconnect();
      window.removeEventListener("resize", measureSoon);
      window.visualViewport?.removeEventListener("resize", measureSoon);
    };
  }, [header]);
  return height;
}

/** `bannerHeight`: the height of the operator's banner above the header, as a CSS length. */
export function usePublishedHeaderHeight(height: number, bannerHeight: string): void {
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    const hasBanner = bannerHeight !== "0px";
    style.setProperty("--app-header-h", hasBanner ? `calc(${bannerHeight} + ${height}px)` : `${height}px`);
    return () => void style.removeProperty("--app-header-h");
  }, [height, bannerHeight]);
}
