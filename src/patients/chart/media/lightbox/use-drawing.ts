// What a finger or the mouse does on the picture while a tool is chosen: it draws a mark, or opens the box for a label.
import { type MouseEvent, type PointerEvent, useRef, useState } from "react";
import type { MarkShape } from "../../../../data/records/media.ts";
import { createStore } from "../../../../kit/store.ts";
import type { Press } from "../../../../shell/images/use-view-gestures.ts";
import {
  beginMark,
  drawTo,
  isMeant,
  labelMark,
  type Pen,
  type PicturePoint,
  pointOn,
  type Tool,
} from "./drawing.ts";

/** Keeps the picture where it is. */
const IDLE: Press = { move: () => {}, end: () => {} };

export function useDrawing(onDrawn: (mark: MarkShape) => void) {
  const [tool, setTool] = useState<Tool | null>(null);
  const [pen, setPen] = useState<Pen>({ color: "danger", size: "m" });
  const [label, setLabel] = useState<{ at: PicturePoint; text: string } | null>(null);
  /** Apart from React's state, because it changes with every step of the pointer. */
  const [growing] = useState(() => createStore<MarkShape | null>(null));
  /** Lies exactly over the picture. */
  const sheet = useRef<HTMLDivElement>(null);
  const hadLabel = useRef(false);

  const pointOf = (event: MouseEvent | PointerEvent) =>
    sheet.current && pointOn(sheet.current.getBoundingClientRect(), event);

  const takePress = (event: PointerEvent): Press | null => {
    hadLabel.current = label !== null;
    if (tool === null) return null;
    const from = pointOf(event);
    if (tool === "text" || !from) return IDLE;
    growing.write(beginMark(tool, from, pen));
    return {
      move: (moved) => {
        const mark = growing.read();
        const to = pointOf(moved);
        if (mark && to) growing.write(drawTo(mark, to));
      },
      end: (how) => {
        const mark = growing.read();
        growing.write(null);
        if (mark && how !== "pinched" && isMeant(mark)) onDrawn(mark);
      },
    };
  };

  /** A phone opens its keyboard only for a field that appears in the click. */
  const onClick = (event: MouseEvent) => {
    const at = tool === "text" && !hadLabel.current && pointOf(event);
    if (at) setLabel({ at, text: "" });
  };

  const setDownLabel = () => {
    const mark = label && labelMark(label.text, label.at, pen);
    if (mark) onDrawn(mark);
    setLabel(null);
  };

  return {
    ...{ tool, setTool, pen, setPen, growing, sheet, takePress, onClick },
    label: label && {
      ...label,
      type: (text: string) => setLabel({ ...label, text }),
      setDown: setDownLabel,
      cancel: () => setLabel(null),
    },
  };
}

export type Drawing = ReturnType<typeof useDrawing>;
