import { useLayoutEffect, useState } from "react";

/** Of the banner that an operator has over the home while they look at it as a patient; else 0. In pixels. */
export function useBannerHeight(): number {
  const [height, setHeight] = useState(0);
  useLayoutEffect(() => {
    const measure = () => {
      const banner = document.querySelector("[data-portal-impersonation]");
      setHeight(Math.round(banner?.getBoundingClientRect().height ?? 0));
    };
    measure();
    window.addEventListener("resize", measure);
    return () => window.removeEventListener("resize", measure);
  }, []);
  return height;
}
