// The icons of the tools over an image. A mark in the list has the icon of the tool that drew it.

const DRAWINGS = {
  close: "M6 6l12 12M18 6 6 18",
  zoomIn: "M12 5v14M5 12h14",
  zoomOut: "M5 12h14",
  view: "M12 3v18M3 12h18M9 6l3-3 3 3M9 18l3 3 3-3M6 9l-3 3 3 3M18 9l3 3-3 3",
  freehand: "M4 20l1-4.5L16 4.5a2.1 2.1 0 0 1 3.5 3L8.5 19 4 20ZM14 6.5l3.5 3.5",
  arrow: "M5 19 19 5M10 5h9v9",
  ellipse: "M12 5a8 7 0 1 0 0 14 8 7 0 1 0 0-14Z",
  text: "M5 8V5h14v3M12 5v14M9 19h6",
  more: "M5 12h.01M12 12h.01M19 12h.01",
  undo: "M9 5 4.5 9.5 9 14M4.5 9.5H14a5 5 0 0 1 0 10H9",
  copy: "M9 8.5h10.5V20H9ZM15 8.5V4H4.5v11.5H9",
  done: "M5 12.5l4.5 4.5L19 7",
  eye: "M3 12s3.2-6 9-6 9 6 9 6-3.2 6-9 6-9-6-9-6ZM12 9.5a2.5 2.5 0 1 0 0 5 2.5 2.5 0 1 0 0-5Z",
  fold: "M6 15l6-6 6 6",
};

export type ToolIconName = keyof typeof DRAWINGS;

export const ToolIcon = ({ name }: { name: ToolIconName }) => (
  <svg viewBox="0 0 24 24" width="20" height="20" aria-hidden="true">
    <path d={DRAWINGS[name]} strokeWidth={name === "more" ? 3.5 : undefined} />
  </svg>
);
