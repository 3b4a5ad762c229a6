// Tells people in an installed app, on every page, that there is a newer version.
import { useEffect, useState } from "react";
import { notifyBottomChromeChange } from "../boot/bottom-chrome.ts";
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import { detectShell } from "../bridges/detect-shell.ts";
import { onAppEvent } from "../bridges/phone-shell.ts";
import { checkForUpdate, type UpdateCheckResult } from "./check-for-update.ts";
import { dismiss, isDismissed } from "./dismissed-update.ts";
import { updateCopy, updateOutcomeText } from "./update-copy.ts";
import styles from "./updates.module.css";
import { useUpdateAction } from "./use-update.ts";

export function UpdateBanner() {
  const [offer, setOffer] = useState<UpdateCheckResult | null>(null);
  const { busy, outcome, run } = useUpdateAction(offer);
  const t = updateCopy(useDocIsArabic());

  useEffect(() => {
    if (detectShell() === "web") return;
    let isChecking = false;
    const check = async () => {
      if (isChecking) return;
      isChecking = true;
      const result = await checkForUpdate();
      isChecking = false;
      // After a failed check the update that is already offered stays.
      if (result.status === "check-failed") return;
      const isOffered = result.status === "update-available" && !isDismissed(result.dismissKey);
      setOffer(isOffered ? result : null);
    };
    void check();
    return onAppEvent("resume", check);
  }, []);

  const isOpen = offer !== null;
  useEffect(() => {
    if (!isOpen) return;
    notifyBottomChromeChange();
    return notifyBottomChromeChange;
  }, [isOpen]);

  if (!offer) return null;
  const putOff = () => {
    dismiss(offer.dismissKey);
    setOffer(null);
  };
  const outcomeText = updateOutcomeText(outcome, t);
  return (
    <div role="status" className={styles.banner} data-update-banner="">
      <div className={styles.text}>
        <p>
          <strong>{t.available}</strong> — <bdi>{offer.available}</bdi>
        </p>
        {outcomeText && <p data-update-outcome="">{outcomeText}</p>}
      </div>
      <div className={styles.buttons}>
        <button
          type="button"
          disabled={busy !== null}
          onClick={run}
          data-btn="solid"
          data-update-banner-action=""
        >
          {busy ? t.downloading : offer.shell === "phone" ? t.update : t.openDownload}
        </button>
        <button
          type="button"
          aria-label={t.dismiss}
          onClick={putOff}
          data-btn="back"
          data-update-banner-dismiss=""
        >
          {t.later}
        </button>
      </div>
    </div>
  );
}
