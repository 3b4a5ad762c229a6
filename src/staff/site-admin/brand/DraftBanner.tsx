// Says that changes of the brand wait to be published.
import type { Ref } from "react";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import { BusySign } from "./BusySign.tsx";
import styles from "./DraftBanner.module.css";

type DraftBannerProps = {
  /**
   * Lets the parent put the focus on the banner. The section takes it through `tabIndex={-1}`,
   * which keeps it out of the Tab order.
   */
  ref: Ref<HTMLElement>;
  /**
   * Blocks both buttons, and the publish button also shows it with the sign and `aria-busy`.
   */
  busy: boolean;
  /**
   * Blocks both buttons as well, but without a sign that something is running.
   */
  disabled: boolean;
  onPublish: () => void;
  onDiscard: () => void;
};

/**
 * Keeps no state: both actions and their progress belong to the parent, and a press just calls its
 * handler.
 */
export function DraftBanner({ ref, busy, disabled, onPublish, onDiscard }: DraftBannerProps) {
  const t = useSiteTexts();
  return (
    <section ref={ref} tabIndex={-1} className={styles.banner} data-brand-draft-banner="">
      <p role="status" className={styles.waiting}>
        {t.wbDraftBanner}
      </p>
      <div className={styles.buttons}>
        <button
          type="button"
          data-btn="danger"
          disabled={busy || disabled}
          onClick={onDiscard}
          data-brand-draft-discard=""
        >
          {t.wbDraftDiscard}
        </button>
        <button
          type="button"
          data-btn="solid"
          disabled={busy || disabled}
          aria-busy={busy}
          onClick={onPublish}
          data-brand-draft-publish=""
        >
          {busy && <BusySign />}
          {t.wbDraftPublish}
        </button>
      </div>
    </section>
  );
}
