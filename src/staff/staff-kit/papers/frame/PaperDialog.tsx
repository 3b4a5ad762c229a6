// A paper on the screen, at the size in which it will be printed, under a card with what can be done with it. While it is
// open, the page prints this paper and nothing else.
import type { CSSProperties, ReactNode } from "react";
import { Layer } from "../../../../kit/layers/Layer.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./PaperDialog.module.css";
import { marginsOf, PAPERS, type Paper, pageRule } from "./paper-sizes.ts";
import "./print.css";

type PaperDialogProps = {
  /** In the marks of its parts: `data-invoice-sheet`, `data-invoice-actions` … */
  kind: "invoice" | "receipt" | "rx";
  /** For screen readers. */
  label: string;
  paper: Paper;
  /** Prints in one ink, to save colours. */
  economy: boolean;
  onClose: () => void;
  /** The card above the paper: `PaperActions`. */
  actions: ReactNode;
  /** More styles for print, beside the size of the page. */
  printStyles?: string;
  /** More marks of the paper itself. */
  sheet?: { className?: string; style?: CSSProperties; [mark: `data-${string}`]: unknown };
  children: ReactNode;
};

export function PaperDialog(props: PaperDialogProps) {
  const { kind, label, paper, economy, onClose, actions, printStyles = "", sheet, children } = props;
  const { isAr } = useStaff();
  const { className = "", style, ...marks } = sheet ?? {};
  const width = `${PAPERS[paper].widthMm}mm`;
  return (
    <Layer kind="paper" onClose={onClose} aria-label={label} {...{ [`data-${kind}-overlay`]: "" }}>
      <style {...{ [`data-${kind}-page`]: "" }}>{pageRule(paper) + printStyles}</style>
      <div
        className={styles.column}
        style={{ maxWidth: `calc(${width} + 40mm)` }}
        {...{ [`data-${kind}-frame`]: "" }}
      >
        <div className={styles.actions} {...{ [`data-${kind}-actions`]: "" }}>
          {actions}
        </div>
        <article
          className={`${styles.sheet} ${className}`}
          style={
            {
              "--paper-width": width,
              "--paper-height": `${PAPERS[paper].heightMm}mm`,
              "--paper-margins": marginsOf(paper),
              ...style,
            } as CSSProperties
          }
          dir={isAr ? "rtl" : "ltr"}
          data-paper-sheet=""
          data-economy={economy || undefined}
          {...{ [`data-${kind}-sheet`]: "" }}
          {...marks}
        >
          {children}
        </article>
      </div>
    </Layer>
  );
}
