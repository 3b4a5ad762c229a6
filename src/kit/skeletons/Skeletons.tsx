// Grey shapes in place of what is still loading. A screen reader hears only the label of `SkeletonScreen`.
import type { CSSProperties, ReactNode, Ref } from "react";
import styles from "./Skeletons.module.css";

/**
 * React writes a number as pixels in the styles used here; a string such as "58%" goes in as it
 * is.
 */
type Length = number | string;
type Box = { children?: ReactNode; style?: CSSProperties };

type SkeletonBlockProps = { w?: Length; h?: Length; r?: Length; style?: CSSProperties };

/**
 * The caller's `style` comes last, so it wins over `w`, `h` and `r`.
 */
export function SkeletonBlock({ w = "100%", h = 12, r = 8, style }: SkeletonBlockProps) {
  return (
    <span
      className="skeleton"
      style={{ width: w, height: h, borderRadius: r, ...style }}
      aria-hidden="true"
      data-skeleton-block=""
    />
  );
}

/**
 * Without `pad` or `radius` React sets no such style, and the stylesheet's class decides.
 */
export function SkeletonCard({ children, pad, radius, style }: Box & { pad?: Length; radius?: Length }) {
  return (
    <div className={styles.card} style={{ padding: pad, borderRadius: radius, ...style }} aria-hidden="true">
      {children}
    </div>
  );
}

type SkeletonLinesProps = { n?: number; h?: Length; gap?: Length; widths?: Length[] };

/**
 * Given `widths` also limit the number of lines: two widths with `n` at 3 make two bars.
 */
export function SkeletonLines({ n = 3, h = 11, gap = 9, widths }: SkeletonLinesProps) {
  // With `n` at 4 the widths are 100%, 88%, 100% and 62%. The check for the last line comes first,
  // so a single line is 62% wide.
  const all = Array.from({ length: n }, (_, line) => {
    if (line === n - 1) return "62%";
    return line % 2 ? "88%" : "100%";
  });
  return (
    <div className={styles.lines} style={{ gap }} aria-hidden="true">
      {(widths?.slice(0, n) ?? all).map((width, line) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line is nothing but its place
        <SkeletonBlock key={line} w={width} h={h} />
      ))}
    </div>
  );
}

/**
 * `h` is only the least height, so a larger `lead` makes the row grow. The shapes at both ends may
 * not shrink; in a narrow row the bars between them give way.
 */
export function SkeletonRow({ h = 44, lead = 22 }: { h?: Length; lead?: Length }) {
  return (
    <div className={styles.row} style={{ minHeight: h }} aria-hidden="true">
      <SkeletonBlock w={lead} h={lead} r="50%" style={{ flexShrink: 0 }} />
      <div className={styles.bars}>
        <SkeletonBlock w="58%" h={9} />
        <SkeletonBlock w="34%" h={8} />
      </div>
      <SkeletonBlock w={46} h={14} r={999} style={{ flexShrink: 0 }} />
    </div>
  );
}

/**
 * The label is the only text added here. The children are not hidden at this level: the other
 * shapes each set `aria-hidden` themselves, and anything else put inside would be read out.
 */
export function SkeletonScreen({ label, children, style }: Box & { label: string }) {
  return (
    <section style={style} role="status" aria-live="polite" data-skeleton="">
      <span className={styles.label}>{label}</span>
      {children}
    </section>
  );
}

type SkeletonSectionProps = Box & { name: string; innerRef?: Ref<HTMLDivElement> };

/**
 * `name` is not shown; it only marks the element in the page. `innerRef` hands the caller that
 * same element.
 */
export function SkeletonSection({ name, children, style, innerRef }: SkeletonSectionProps) {
  return (
    <div ref={innerRef} style={style} aria-hidden="true" data-skeleton-section={name}>
      {children}
    </div>
  );
}

/** For what stands there several times, such as the rows of a list. */
export const times = (count: number, part: (place: number) => ReactNode): ReactNode[] =>
  Array.from({ length: count }, (_, place) => part(place));
