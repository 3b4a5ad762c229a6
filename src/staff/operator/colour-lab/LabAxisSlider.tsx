// One slider of the colour lab, on a strip of the colours that it leads to.
import { type CSSProperties, useId, useRef } from "react";
import type { ThemeLabParams } from "../../../site-theme/lab-colours.ts";
import { THEME_LAB_AXIS_META } from "../../../site-theme/lab-controls.ts";
import { axisTrackGradient, type SliderAxis } from "./axis-track-gradient.ts";
import styles from "./LabAxisSlider.module.css";

type LabAxisSliderProps = {
  axis: SliderAxis;
  /**
   * All axes and not just this one, because the colours of the strip depend on the others as well.
   */
  params: ThemeLabParams;
  isAr: boolean;
  onChange: (value: number) => void;
};

export function LabAxisSlider({ axis, params, isAr, onChange }: LabAxisSliderProps) {
  const id = useId();
  const meta = THEME_LAB_AXIS_META[axis];
  // Parameters may have fractions, for instance when worked out from a seed. Only the number shown
  // is rounded; the strip gets them as they are.
  const value = Math.round(params[axis]);
  // The value to go back to if a press is cancelled. It is a ref because nothing shown depends on
  // it.
  const atPress = useRef(value);
  return (
    <div className={styles.axis}>
      <div className={styles.head}>
        <label htmlFor={id}>{isAr ? meta.labelAr : meta.labelEn}</label>
        <span data-cl-axis-val={axis}>{value}</span>
      </div>
      <p>{isAr ? meta.hintAr : meta.hintEn}</p>
      <input
        id={id}
        type="range"
        dir="ltr"
        min={0}
        max={100}
        step={1}
        value={value}
        aria-describedby={`${id}-ends`}
        style={{ "--track": axisTrackGradient(axis, params) } as CSSProperties}
        onChange={(event) => onChange(Number(event.target.value))}
        // A finger that only scrolls the page over the slider moves it at first.
        onPointerDown={() => {
          // Taken before the press moves the slider. If it stood at 55 and the finger took it to
          // 5, the cancel that comes when the browser starts scrolling sets 55 again.
          atPress.current = value;
        }}
        onPointerCancel={() => onChange(atPress.current)}
        data-cl-axis={axis}
      />
      <p id={`${id}-ends`} className={styles.ends} dir="ltr">
        <span>{isAr ? meta.minAr : meta.minEn}</span> <span>{isAr ? meta.maxAr : meta.maxEn}</span>
      </p>
    </div>
  );
}
