// A clinic's site in miniature, drawn with nothing but the colours that the real one would have.
import type { SiteTokens } from "../../../site-theme/site-tokens.ts";
import styles from "./SitePreview.module.css";

/**
 * The part of the lab's copy that the miniature needs, so a whole language of it can be passed as
 * `t`.
 */
type PreviewTexts = {
  pvNav: string[];
  pvHeadline: string;
  pvSub: string;
  pvCta: string;
  pvCardTitle: string;
  pvCardMeta: string;
  pvFooter: string;
};

/**
 * The tokens become the style of the outermost element, from where the stylesheet's parts can use
 * them. The whole is hidden from screen readers, since its texts are only samples and its button
 * is no real one. Some texts appear twice, such as `pvFooter` above the headline and at the foot.
 */
export function SitePreview({ tokens, t }: { tokens: SiteTokens; t: PreviewTexts }) {
  return (
    <div className={styles.site} style={tokens} aria-hidden="true" data-cl-preview="1">
      <div className={styles.nav}>
        <i />
        {t.pvNav.map((page, place) => (
          <span key={page} data-on={place === 0 ? "1" : undefined}>
            {page}
          </span>
        ))}
      </div>
      <div className={styles.hero}>
        <small>{t.pvFooter}</small>
        <b>{t.pvHeadline}</b>
        <span>{t.pvSub}</span>
        <em>{t.pvCta}</em>
      </div>
      <div className={styles.cards}>
        {["left", "right"].map((card) => (
          <div key={card}>
            <i />
            <b>{t.pvCardTitle}</b>
            <small>{t.pvCardMeta}</small>
          </div>
        ))}
      </div>
      <p className={styles.glass}>{t.pvSub}</p>
      <div className={styles.footer}>
        <i />
        {t.pvFooter}
      </div>
    </div>
  );
}
