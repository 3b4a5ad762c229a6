// Says why a feature is locked.
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../staff-context.tsx";
import styles from "./LockedFeature.module.css";

/**
 * Keyed first by the reason of the lock, then by language. "grant" is for a right that the clinic
 * itself can give, "platform-owner" for one that it can't, so the second text names nobody to ask.
 */
const COPY = {
  grant: {
    en: {
      tag: "Locked · access required",
      title: "Site admin is locked for your account",
      text: "A clinic superadmin grants this from Site admin → Admins & seats.",
    },
    ar: {
      tag: "مقفل · صلاحية مطلوبة",
      title: "إدارة الموقع مقفلة لحسابك",
      text: "يمنح هذه الصلاحية مشرف العيادة من «إدارة الموقع ← المشرفون والمقاعد».",
    },
  },
  "platform-owner": {
    en: {
      tag: "Restricted · platform oversight",
      title: "The platform console is not available to this account",
      text: "This console belongs to the Tavrin platform operator alone — it is not granted from inside a clinic, and nothing was taken from your account. Your work lives on your usual screens.",
    },
    ar: {
      tag: "مقيّد · إشراف المنصّة",
      title: "وحدة إشراف المنصّة ليست متاحة لهذا الحساب",
      text: "هذه اللوحة لمشغّل منصّة تافرين وحده — لا تُمنح من داخل العيادة، ولم تفقد شيئاً من صلاحياتك. عملك كله في شاشاتك المعتادة.",
    },
  },
};

/**
 * Follows the keys of `COPY`, so a new reason begins with its texts there. It also needs a case
 * for `data-locked-feature`, which calls everything but "grant" "superadmin".
 */
export type Lock = keyof typeof COPY;

/**
 * Keeps no state: the button calls `onClose`, and the notice goes when the parent stops rendering
 * it. As a polite status it is read out without interrupting what a screen reader is saying.
 */
export function LockedFeature({ lock, onClose }: { lock: Lock; onClose: () => void }) {
  const { lang, t } = useStaff();
  const { tag, title, text } = COPY[lock][lang];
  return (
    <section
      role="status"
      aria-live="polite"
      className={styles.notice}
      data-role="tier-locked-notice"
      data-locked-feature={lock === "grant" ? "website" : "superadmin"}
      data-locked-reason={lock}
    >
      <span className={styles.tile}>
        <Icon name="lock" />
      </span>
      <div className={styles.words}>
        <span className={styles.tag}>{tag}</span>
        <h2>{title}</h2>
        <p>{text}</p>
      </div>
      <button type="button" data-btn="back" data-locked-dismiss="" onClick={onClose}>
        {t.lockSiteDismiss}
      </button>
    </section>
  );
}
