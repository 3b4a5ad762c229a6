// A text area that grows with its text, and scrolls from a maximum height on.
import { type ComponentProps, useImperativeHandle, useLayoutEffect, useRef } from "react";
import styles from "./AutoGrowTextarea.module.css";
import { useRevealFocusedOnKeyboard } from "./keyboard/use-reveal-focused.ts";

/**
 * Newer browsers fit a field to its text themselves. Measured by script, each field of a long list would lay out the whole
 * page once more.
 */
const CAN_FIT = globalThis.CSS?.supports("field-sizing", "content") ?? false;
const FITTED = { fieldSizing: "content", height: "auto", overflowY: "auto" } as const;

type AutoGrowTextareaProps = ComponentProps<"textarea"> & {
  minRows?: number;
  /** In pixels, or any CSS length; "none" for no maximum. */
  maxHeight?: number | string;
};

export function AutoGrowTextarea(props: AutoGrowTextareaProps) {
  const { minRows = 1, maxHeight = "40vh", className, style, value, onFocus, onBlur, ref, ...others } = props;
  const area = useRef<HTMLTextAreaElement>(null);
  // Browsers that fit a field ignore its `rows`.
  const isFitted = CAN_FIT && minRows === 1;
  const reveal = useRevealFocusedOnKeyboard(area);
  useImperativeHandle(ref, () => area.current as HTMLTextAreaElement, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: they decide the height
  useLayoutEffect(() => {
    if (area.current && !isFitted) fitToText(area.current);
  }, [value, maxHeight, minRows]);

  // The text needs another height at another width: when a phone is turned, or a hidden area is shown.
  useLayoutEffect(() => {
    const shown = area.current;
    if (!shown || isFitted) return;
    let width = shown.offsetWidth;
    const watch = new ResizeObserver(() => {
      if (shown.offsetWidth === width) return;
      width = shown.offsetWidth;
      // browsers report an error when an observer changes what it observes
      requestAnimationFrame(() => fitToText(shown));
    });
    watch.observe(shown);
    return () => watch.disconnect();
  }, [isFitted]);

  return (
    <textarea
      {...others}
      ref={area}
      className={[styles.area, className].filter(Boolean).join(" ")}
      rows={minRows}
      style={{ maxHeight, ...(isFitted && FITTED), ...style }}
      value={value}
      onFocus={(event) => {
        reveal.onFocus();
        onFocus?.(event);
      }}
      onBlur={(event) => {
        reveal.onBlur();
        onBlur?.(event);
      }}
    />
  );
}

function fitToText(area: HTMLTextAreaElement): void {
  const { style, parentElement } = area;
  // Keep the page's height while measuring: if it got shorter, it would scroll up.
  const heightBefore = parentElement?.style.minHeight ?? "";
  if (parentElement) parentElement.style.minHeight = `${parentElement.offsetHeight}px`;
  style.overflowY = "hidden";
  style.height = "auto";
  const borders = area.offsetHeight - area.clientHeight;
  style.height = `${area.scrollHeight + borders}px`;
  if (area.scrollHeight > area.clientHeight) style.overflowY = "auto";
  if (parentElement) parentElement.style.minHeight = heightBefore;
}
