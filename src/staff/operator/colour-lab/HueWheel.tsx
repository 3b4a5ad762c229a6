// A ring of hues: red at the right, then clockwise. The knob is moved by pointer or by arrow keys.
import type { KeyboardEvent, PointerEvent } from "react";
import { whilePressed } from "../while-pressed.ts";
import styles from "./HueWheel.module.css";

type HueWheelProps = { label: string; hue: number; onChange: (hue: number) => void };

/**
 * Degrees for each arrow key. Any other key gives undefined.
 */
const STEPS: Record<string, number | undefined> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 };

export function HueWheel({ label, hue, onChange }: HueWheelProps) {
  function turnToPointer({ currentTarget, clientX, clientY }: PointerEvent): void {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    // Measured from the wheel's centre. Screen heights grow downwards, so angles run clockwise:
    // straight below is 90, and straight above is -90, which `around` makes 270.
    const angle = Math.atan2(clientY - top - height / 2, clientX - left - width / 2);
    onChange(around(Math.round((angle * 180) / Math.PI)));
  }

  function turnByKey(event: KeyboardEvent): void {
    const step = STEPS[event.key];
    // Other keys keep their usual effect, such as Tab moving on. The arrows would scroll the page,
    // hence the `preventDefault` below.
    if (!step) return;
    event.preventDefault();
    onChange(around(hue + step * (event.shiftKey ? 10 : 1)));
  }

  // The knob sits 41% of the size away from the centre: hue 0 puts it at left 91%, top 50%.
  const angle = (hue * Math.PI) / 180;
  return (
    <div
      role="slider"
      tabIndex={0}
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={360}
      aria-valuenow={Math.round(hue)}
      className={styles.wheel}
      {...whilePressed(turnToPointer)}
      onKeyDown={turnByKey}
      data-cl-wheel="1"
    >
      <span style={{ left: `${50 + 41 * Math.cos(angle)}%`, top: `${50 + 41 * Math.sin(angle)}%` }} />
    </div>
  );
}

/** The same direction, from 0 up to 360. */
const around = (degrees: number) => ((degrees % 360) + 360) % 360;
