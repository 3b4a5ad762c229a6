// Tells people in an installed app, on every page, that there is a newer version.
import { useEffect, useState } from "react";
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import { detectShell } from "../bridges/detect-shell.ts";
import { onAppEvent } from "../bridges/phone-shell.ts";
import { checkForUpdate, type UpdateCheckResult } from "./check-for-update.ts";
import { dismiss, isDismissed } from "./dismissed-update.ts";
import { OfferBanner } from "./OfferBanner.tsx";
import { updateActionText, updateCopy, updateOutcomeText } from "./update-copy.ts";
import { useUpdateAction } from "./use-update.ts";

/**
 * In a browser the effect ends before any check, so `offer` stays null and nothing is drawn.
 */
export function UpdateBanner() {
  const [offer, setOffer] = useState<UpdateCheckResult | null>(null);
  const { busy, outcome, run } = useUpdateAction(offer);
  const t = updateCopy(useDocIsArabic());

  useEffect(() => {
    if (detectShell() === "web") return;
    // A resume that comes while a check still runs is ignored. Resetting the flag needs no
    // `finally`, because `checkForUpdate` never rejects.
    let isChecking = false;
    const check = async () => {
      if (isChecking) return;
      isChecking = true;
      const result = await checkForUpdate();
      isChecking = false;
      // After a failed check the update that is already offered stays.
      if (result.status === "check-failed") return;
      // An answer of "up-to-date" or an update put off earlier clears the offer. After "Later" on
      // `android-119`, each resume finds that key again and stays quiet until the manifest has
      // another version code.
      const isOffered = result.status === "update-available" && !isDismissed(result.dismissKey);
      setOffer(isOffered ? result : null);
    };
    // The first check doesn't wait for a resume. The effect returns what `onAppEvent` gives, as
    // its cleanup.
    void check();
    return onAppEvent("resume", check);
  }, []);

  // Has to stay below the hooks, which React needs to run in the same order on every draw.
  if (!offer) return null;
  const putOff = () => {
    dismiss(offer.dismissKey);
    setOffer(null);
  };
  const outcomeText = updateOutcomeText(outcome, t);
  const label = updateActionText(offer.shell, t);
  return (
    <OfferBanner action={{ label, isBusy: busy !== null, run }} onLater={putOff}>
      <p>
        <strong>{t.available}</strong> — <bdi>{offer.available}</bdi>
      </p>
      {outcomeText && <p data-update-outcome="">{outcomeText}</p>}
    </OfferBanner>
  );
}
