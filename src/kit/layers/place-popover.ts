// Where a popover stands: under what it belongs to, above it when there is no room, and never outside the window.
type Size = { width: number; height: number };

const GAP = 8;

export function placePopover(
  anchor: Pick<DOMRect, "top" | "bottom" | "left" | "right">,
  popover: Size,
  view: Size,
  isRtl: boolean,
): { top: number; left: number } {
  const below = anchor.bottom + GAP;
  const fitsBelow = below + popover.height <= view.height;
  const start = isRtl ? anchor.right - popover.width : anchor.left;
  return {
    top: fitsBelow ? below : Math.max(GAP, anchor.top - GAP - popover.height),
    left: Math.max(GAP, Math.min(start, view.width - popover.width - GAP)),
  };
}
