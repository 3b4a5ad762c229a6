// The inside of a dialog or a drawer with a title. The title, the close button and the foot stay in view while the rest
// scrolls.

import { type FocusEventHandler, type FormEventHandler, type ReactNode, type Ref, use } from "react";
import { Icon } from "../Icon.tsx";
import { LayerContext } from "./Layer.tsx";
import styles from "./LayerFrame.module.css";

type LayerFrameProps = {
  title: ReactNode;
  /** A line under the title. */
  lede?: ReactNode;
  /** Name and marks of the close button. With `disabled: false` it also closes while the layer is busy. */
  close: { "aria-label": string; title?: string; disabled?: false; [mark: `data-${string}`]: unknown };
  foot?: ReactNode;
  /** With it the frame is a form. */
  onSubmit?: FormEventHandler;
  onFocus?: FocusEventHandler;
  ref?: Ref<HTMLDivElement>;
  /** For the part that scrolls. */
  className?: string;
  children: ReactNode;
  [mark: `data-${string}`]: unknown;
};

export function LayerFrame({ title, lede, close, foot, className, children, ...rest }: LayerFrameProps) {
  const { titleId, onClose, busy } = use(LayerContext);
  const Frame = (rest.onSubmit ? "form" : "div") as "div";
  return (
    <Frame className={styles.frame} {...rest}>
      <header className={styles.head}>
        <div>
          <h2 id={titleId}>{title}</h2>
          {lede && <p>{lede}</p>}
        </div>
        <button type="button" data-btn="back" disabled={busy} onClick={onClose} {...close}>
          <Icon name="cross" />
        </button>
      </header>
      <div className={[styles.body, className].join(" ")}>{children}</div>
      {foot && <footer className={`${styles.foot} layer-foot`}>{foot}</footer>}
    </Frame>
  );
}
