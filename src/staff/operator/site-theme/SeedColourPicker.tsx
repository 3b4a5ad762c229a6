// Picks a colour on a square and a strip, or by exact numbers. It keeps no colour of its own: it shows the one that its
// caller has, and hands every change back.
import { type CSSProperties, type KeyboardEvent, type PointerEvent, useRef, useState } from "react";
import { type Channels, parseHexColour, toHexColour } from "../../../site-theme/colours.ts";
import { whilePressed } from "../while-pressed.ts";
import { clamp, fromHsl, type Hsl, toHsl } from "./hsl.ts";
import styles from "./SeedColourPicker.module.css";

type Labels = Record<"hint" | "square" | "hue" | "r" | "g" | "b" | "h" | "s" | "l", string>;

type SeedColourPickerProps = {
  /** As typed: perhaps empty, or no colour. */
  value: string;
  onChange: (colour: string) => void;
  /** Shows while `value` is no colour. */
  fallbackHex: string;
  disabled: boolean;
  labels: Labels;
};

const GREY: Channels = [128, 128, 128];
const RGB = ["r", "g", "b"] as const;
const HSL = ["h", "s", "l"] as const;

export function SeedColourPicker({ value, onChange, fallbackHex, disabled, labels }: SeedColourPickerProps) {
  const channels = parseHexColour(value) ?? parseHexColour(fallbackHex) ?? GREY;
  const colour = toHexColour(channels);
  const hsl = toHsl(channels);
  // Colours are rounded, and a grey has no hue. So a change goes on from the exact values of the last one: otherwise short
  // steps led nowhere in a colour that is nearly grey, and whoever drags or types past a grey would lose the hue.
  const exact = useRef(hsl);

  /** Comes before the first change of every drag, key and entry. A grey that somebody has left as it is has no hue any more. */
  function begin(): Hsl {
    const isShown = hsl.s > 0 && toHexColour(fromHsl(exact.current)) === colour;
    if (!isShown) exact.current = hsl;
    return exact.current;
  }

  /** Answers the new colour. */
  function pick(change: Partial<Hsl>): string {
    exact.current = { ...exact.current, ...change };
    const next = toHexColour(fromHsl(exact.current));
    onChange(next);
    return next;
  }

  const pickInSquare = ({ x, y }: Place) => pick({ s: x * 100, l: (1 - y) * 100 });
  const moveInSquare = ({ key, shiftKey }: KeyboardEvent) => {
    const { s, l } = begin();
    const step = shiftKey ? 10 : 2;
    if (key === "ArrowRight") pick({ s: clamp(s + step, 0, 100) });
    else if (key === "ArrowLeft") pick({ s: clamp(s - step, 0, 100) });
    else if (key === "ArrowUp") pick({ l: clamp(l + step, 0, 100) });
    else if (key === "ArrowDown") pick({ l: clamp(l - step, 0, 100) });
    else return false;
    return true;
  };
  const moveOnStrip = ({ key, shiftKey }: KeyboardEvent) => {
    const { h } = begin();
    const step = shiftKey ? 15 : 2;
    if (key === "ArrowRight") pick({ h: (h + step) % 360 });
    else if (key === "ArrowLeft") pick({ h: (h - step + 360) % 360 });
    else return false;
    return true;
  };

  const pureHue = `hsl(${hsl.h} 100% 50%)`;
  return (
    <div className={styles.picker} dir="ltr" aria-disabled={disabled || undefined} data-sa-theme-picker="">
      <p dir="auto">{labels.hint}</p>
      {/* biome-ignore lint/a11y/useSemanticElements: it picks two values at once, which no field does */}
      <div
        role="group"
        aria-label={labels.square}
        tabIndex={disabled ? -1 : 0}
        className={styles.square}
        style={{ "--hue": pureHue } as CSSProperties}
        {...(!disabled && track(begin, pickInSquare, moveInSquare))}
        data-sa-theme-picker-square=""
      >
        <span className={styles.thumb} style={{ left: `${hsl.s}%`, top: `${100 - hsl.l}%` }}>
          <span style={{ background: colour }} />
        </span>
      </div>
      <div
        role="slider"
        aria-label={labels.hue}
        aria-valuemin={0}
        aria-valuemax={360}
        aria-valuenow={Math.round(hsl.h)}
        aria-disabled={disabled}
        tabIndex={disabled ? -1 : 0}
        className={styles.strip}
        {...(!disabled && track(begin, ({ x }) => pick({ h: x * 360 }), moveOnStrip))}
        data-sa-theme-picker-hue=""
      >
        <span className={styles.thumb} style={{ left: `${(hsl.h / 360) * 100}%` }}>
          <span style={{ background: pureHue }} />
        </span>
      </div>
      <div className={styles.entries}>
        {RGB.map((name, place) => (
          <NumberEntry
            key={name}
            label={labels[name]}
            value={channels[place] ?? 0}
            max={255}
            {...{ colour, disabled, begin }}
            onChange={(next) => pick(toHsl(channels.with(place, next) as Channels))}
            data-sa-theme-picker-rgb={name}
          />
        ))}
      </div>
      <div className={styles.entries}>
        {HSL.map((name) => (
          <NumberEntry
            key={name}
            label={labels[name]}
            value={Math.round(hsl[name])}
            max={name === "h" ? 360 : 100}
            {...{ colour, disabled, begin }}
            onChange={(next) => pick({ [name]: next })}
            data-sa-theme-picker-hsl={name}
          />
        ))}
      </div>
    </div>
  );
}

/** Where the pointer is on a track: from 0 at its left or top to 1 at its right or bottom. */
type Place = { x: number; y: number };

/** What a track needs to be used by pointer and keys. `move` answers whether the key was one of its own. */
function track(begin: () => void, pick: (place: Place) => void, move: (event: KeyboardEvent) => boolean) {
  const pickAt = ({ currentTarget, clientX, clientY }: PointerEvent) => {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    if (width === 0 || height === 0) return;
    pick({ x: clamp((clientX - left) / width, 0, 1), y: clamp((clientY - top) / height, 0, 1) });
  };
  return {
    ...whilePressed(pickAt, begin),
    onKeyDown: (event: KeyboardEvent) => move(event) && event.preventDefault(),
  };
}

type NumberEntryProps = {
  label: string;
  value: number;
  max: number;
  colour: string;
  disabled: boolean;
  begin: () => void;
  /** Answers the colour that has this number. */
  onChange: (value: number) => string;
  [mark: `data-${string}`]: string;
};

function NumberEntry({ label, value, max, colour, disabled, begin, onChange, ...marks }: NumberEntryProps) {
  // The colour may read back as a neighbouring number. What somebody is typing must not change under their fingers.
  const [typed, setTyped] = useState<{ text: string; colour: string } | null>(null);
  const isTyping = typed?.colour === colour;

  function type(text: string): void {
    if (!isTyping) begin();
    const number = clamp(Number(text), 0, max);
    setTyped({ text: number === Number(text) ? text : String(number), colour: onChange(number) });
  }

  return (
    <label>
      <span>{label}</span>
      <input
        type="number"
        dir="ltr"
        min={0}
        max={max}
        step={1}
        value={isTyping ? typed.text : value}
        disabled={disabled}
        onChange={({ target }) => type(target.value)}
        onBlur={() => setTyped(null)}
        data-field=""
        {...marks}
      />
    </label>
  );
}
