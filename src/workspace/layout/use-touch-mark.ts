// Marks the page while it is used by touch: a finger leaves the look of a hovering mouse behind on what it tapped, and
// style sheets keep that away by `data-touching`.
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
