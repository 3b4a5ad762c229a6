// Marks the page with `data-touching` while it is used by touch. Browsers keep the hover look on what was tapped last,
// and style sheets switch it off by this mark.
import { useEffect } from "react";

export function useTouchMark(): void {
  useEffect(() => {
    const mark = ({ pointerType }: PointerEvent) =>
      void document.documentElement.toggleAttribute("data-touching", pointerType === "touch");
    window.addEventListener("pointerdown", mark, true);
    window.addEventListener("pointermove", mark, true);
    return () => {
      window.removeEventListener("pointerdown", mark, true);
      window.removeEventListener("pointermove", mark, true);
      document.documentElement.removeAttribute("data-touching");
    };
  }, []);
}
