// What a finger or the mouse does on the picture while a tool is chosen: it draws a mark, or opens the box for a label.
import { type MouseEvent, type PointerEvent, useRef, useState } from "react";
import type { MarkShape } from "../../../../../data/records/media.ts";
import { createStore } from "../../../../../kit/store.ts";
import type { Press } from "../../../../../shell/images/use-view-gestures.ts";
import { isWritten, useWarnWhileOpen } from "../../../../workspace/drafts.tsx";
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
import { placeLabel } from "./place-label.ts";

/** Keeps the picture where it is. */
const IDLE: Press = { move: () => {}, end: () => {} };

export function useDrawing(onDrawn: (mark: MarkShape) => void) {
  const [tool, setTool] = useState<Tool | null>(null);
  const [pen, setPen] = useState<Pen>({ color: "danger", size: "m" });
  const [label, setLabel] = useState<{ at: PicturePoint; text: string } | null>(null);
  useWarnWhileOpen(isWritten(label?.text ?? ""));
  /** Apart from React's state, because it changes with every step of the pointer. */
  const [growing] = useState(() => createStore<MarkShape | null>(null));
  /** Lies exactly over the picture. */
  const sheet = useRef<HTMLDivElement>(null);
  /** Whether the last press on the picture was for a new label. Other clicks, such as on the warning, open none. */
  const isForLabel = useRef(false);

  const pointOf = (event: MouseEvent | PointerEvent) =>
    sheet.current && pointOn(sheet.current.getBoundingClientRect(), event);

  const takePress = (event: PointerEvent): Press | null => {
    isForLabel.current = tool === "text" && label === null;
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
    const at = isForLabel.current && pointOf(event);
    isForLabel.current = false;
    if (at) setLabel({ at, text: "" });
  };

  const setDownLabel = () => {
    const mark = label && labelMark(label.text, label.at, pen);
    if (mark && sheet.current) onDrawn(placeLabel(mark, sheet.current));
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
