// News in a box of its own, such as why there is nothing to choose.
import type { ReactNode } from "react";
import type { Marks } from "../../kit/marks.ts";
import styles from "./NoticeBox.module.css";
import { ppBtnGhost, ppInset, ppType } from "./style-tokens.ts";

/**
 * `Marks` are spread onto the box itself, so whoever draws a notice can name it for tests or
 * styles.
 */
type NoticeProps = { title?: string; text: string; children?: ReactNode } & Marks;

/**
 * The marks come last, so one named like an attribute before them replaces it. An empty `title`
 * draws no heading.
 */
export const NoticeBox = ({ title, text, children, ...marks }: NoticeProps) => (
  <div role="status" className={styles.notice} style={ppInset(ppType.small)} {...marks}>
    {title && <strong>{title}</strong>}
    <p>{text}</p>
    {children}
  </div>
);

const RETRY = { en: "Retry", ar: "إعادة المحاولة" };

type RetryButtonProps = { isAr: boolean; onPress: () => void } & Marks;

/**
 * `type="button"` keeps a press from submitting a form around it.
 */
export const RetryButton = ({ isAr, onPress, ...marks }: RetryButtonProps) => (
  <button type="button" data-btn="ghost" style={ppBtnGhost()} onClick={onPress} {...marks}>
    {RETRY[isAr ? "ar" : "en"]}
  </button>
);
