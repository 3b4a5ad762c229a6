// Follows a pointer from where it is pressed on an element until it is let go, wherever it goes meanwhile.
import { type PointerEvent, useState } from "react";

type Follow = (pointer: { clientX: number; clientY: number }) => void;

/** `begin` returns what every move does. The element that gets the `handlers` also needs `touch-action: none`. */
export function useDrag(begin: (pointer: PointerEvent) => Follow) {
  const [drag, setDrag] = useState<{ follow: Follow } | null>(null);
  const end = () => setDrag(null);
  const handlers = {
    onPointerDown(event: PointerEvent) {
      if (event.button !== 0) return;
      event.preventDefault();
      event.stopPropagation();
      event.currentTarget.setPointerCapture(event.pointerId);
      setDrag({ follow: begin(event) });
    },
    onPointerMove: drag?.follow,
    onPointerUp: end,
    onPointerCancel: end,
    onLostPointerCapture: end,
  };
  return { isDragging: drag !== null, handlers };
}
