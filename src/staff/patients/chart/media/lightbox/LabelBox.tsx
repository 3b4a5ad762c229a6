// Where a label is typed, at the place in the picture that was pressed. It is set down by Enter or by a press elsewhere.
import { useLayoutEffect, useRef } from "react";
import { LONGEST_MARK } from "../../../../../data/records/media.ts";
import { useStore } from "../../../../../kit/store.ts";
import { directionOf } from "../../../../../kit/text-language.ts";
import { MARK_COLORS } from "../../../../../shell/images/mark-colors.ts";
import type { PanZoom } from "../../../../../shell/images/use-pan-zoom.ts";
import { useStaff } from "../../../../workspace/staff-context.tsx";
import type { Pen } from "./drawing.ts";
import styles from "./LabelBox.module.css";
import type { Drawing } from "./use-drawing.ts";

const COPY = { en: { placeholder: "Label…" }, ar: { placeholder: "تسمية…" } };

type LabelBoxProps = {
  label: NonNullable<Drawing["label"]>;
  color: Pen["color"];
  /** How closely the picture is shown. The box keeps its size. */
  scale: PanZoom["scale"];
};

export function LabelBox({ label, color, ...zoom }: LabelBoxProps) {
  const { lang, isAr } = useStaff();
  const scale = useStore(zoom.scale);
  const box = useRef<HTMLInputElement>(null);
  const { at, text } = label;
  // The label will run from the pressed point in the direction of its own letters.
  const direction = text ? directionOf(text) : isAr ? "rtl" : "ltr";

  // Near an edge the box moves inwards, so that people see what they type.
  useLayoutEffect(() => {
    const { current: field } = box;
    const viewport = field?.closest("[data-lb-viewport]")?.getBoundingClientRect();
    if (!field || !viewport) return;
    field.style.translate = "";
    const { left, right, top, bottom } = field.getBoundingClientRect();
    const inwards = Math.max(0, viewport.left - left) - Math.max(0, right - viewport.right);
    // A phone's keyboard may have covered the pressed place.
    const down = Math.max(0, viewport.top - top) - Math.max(0, bottom - viewport.bottom);
    field.style.translate = `${inwards / scale}px ${down / scale}px`;
  });

  return (
    <input
      ref={box}
      // biome-ignore lint/a11y/noAutofocus: the press that opened it was made in order to type here
      autoFocus
      className={styles.box}
      data-lb-textinput=""
      dir={direction}
      style={{
        left: `${at[0] * 100}%`,
        top: `${at[1] * 100}%`,
        scale: 1 / scale,
        borderColor: MARK_COLORS[color],
      }}
      maxLength={LONGEST_MARK}
      placeholder={COPY[lang].placeholder}
      aria-label={COPY[lang].placeholder}
      value={text}
      onChange={({ target }) => label.type(target.value)}
      onBlur={label.setDown}
      onClick={(event) => event.stopPropagation()}
      onKeyDown={(event) => {
        if (event.key === "Tab") return;
        // Keys typed here don't zoom or move the picture.
        event.stopPropagation();
        if (event.nativeEvent.isComposing) return;
        if (event.key === "Enter") label.setDown();
        if (event.key === "Escape") label.cancel();
      }}
    />
  );
}
