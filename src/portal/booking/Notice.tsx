// Says why there is nothing to choose.
import type { ReactNode } from "react";
import { ppBtnGhost, ppInset, ppType } from "../look/style-tokens.ts";
import styles from "./Notice.module.css";

/**
 * Besides its own props it takes `data-` attributes, which end up on the outer element, so a
 * caller can mark a notice.
 */
type NoticeProps = { title?: string; text: string; children?: ReactNode; [mark: `data-${string}`]: string };

export const Notice = ({ title, text, children, ...marks }: NoticeProps) => (
  <div role="status" className={styles.notice} style={ppInset(ppType.small)} {...marks}>
    {title && <strong>{title}</strong>}
    <p>{text}</p>
    {children}
  </div>
);

type RetryButtonProps = { label: string; onPress: () => void; [mark: `data-${string}`]: string };

/**
 * The marks are spread last, so a `data-btn` from the caller would replace "ghost".
 */
export const RetryButton = ({ label, onPress, ...marks }: RetryButtonProps) => (
  <button type="button" data-btn="ghost" style={ppBtnGhost()} onClick={onPress} {...marks}>
    {label}
  </button>
);
