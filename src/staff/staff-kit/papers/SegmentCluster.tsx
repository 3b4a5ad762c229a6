// Buttons that belong together, drawn as one button in segments. Its children are the buttons; their look comes from here.
import { Children, type ReactElement } from "react";
import styles from "./SegmentCluster.module.css";

export type SegmentLook = {
  /** As wide as the place around it, with larger segments. */
  block?: boolean;
  /** All segments have the same width. */
  equal?: boolean;
};

type SegmentClusterProps = SegmentLook & {
  /** For screen readers. */
  label: string;
  children: (ReactElement | undefined)[];
  [mark: `data-${string}`]: unknown;
};

export function SegmentCluster(props: SegmentClusterProps) {
  const { label, children, block, equal, ...marks } = props;
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for a form's fields
    <div
      role="group"
      aria-label={label}
      className={styles.cluster}
      data-block={block || undefined}
      data-equal={equal || undefined}
      data-segment-cluster=""
      data-papers-segments={Children.toArray(children).length}
      {...marks}
    >
      {children}
    </div>
  );
}
