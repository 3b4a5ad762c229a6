// The banner that offers something newer on every page: a version of the installed app, or the pages themselves.
import { type ReactNode, useEffect } from "react";
import { notifyBottomChromeChange } from "../boot/bottom-chrome.ts";
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import { updateCopy } from "./update-copy.ts";
import styles from "./updates.module.css";

type OfferBannerProps = {
  children: ReactNode;
  /**
   * While `isBusy` is true the button is disabled and shows the downloading text in place of
   * `label`. "Later" can still be pressed.
   */
  action: { label: string; isBusy: boolean; run(): void };
  onLater(): void;
};

/**
 * Keeps no open state of its own: the caller decides whether the banner is drawn, and its
 * `onLater` has to take it away.
 */
export function OfferBanner({ children, action, onLater }: OfferBannerProps) {
  const t = updateCopy(useDocIsArabic());
  // The empty list ties the notice to mounting and unmounting. A changed label or busy state does
  // not send one.
  useEffect(() => {
    notifyBottomChromeChange();
    return notifyBottomChromeChange;
  }, []);
  return (
    <div role="status" className={styles.banner} data-update-banner="">
      <div className={styles.text}>{children}</div>
      <div className={styles.buttons}>
        <button
          type="button"
          disabled={action.isBusy}
          onClick={action.run}
          data-btn="solid"
          data-update-banner-action=""
        >
          {action.isBusy ? t.downloading : action.label}
        </button>
        <button
          type="button"
          aria-label={t.dismiss}
          onClick={onLater}
          data-btn="back"
          data-update-banner-dismiss=""
        >
          {t.later}
        </button>
      </div>
    </div>
  );
}
