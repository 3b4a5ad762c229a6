// Whether the patient agrees that the photos of their case are published. It is written at once, whatever stands in the
// form.
import { useId } from "react";
import type { SiteResult } from "../../../data/records/site.ts";
import { withSeen } from "../../../data/seen.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { ContentList } from "../parts/use-content-list.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./ConsentBox.module.css";
import { NEW_PHOTO, type Photos } from "./ResultPhotoSlot.tsx";

const COPY = {
  en: "The clinic can’t be asked right now. The photos may be public, whatever is shown here.",
  ar: "يتعذّر التحقق الآن. قد تكون الصور ظاهرة للزوار حتى لو لم يظهر ذلك هنا.",
};

type ConsentBoxProps = {
  result: SiteResult;
  /** Photos that were uploaded here. The answer to them may still be on its way. */
  sent: () => Photos[];
  list: Pick<ContentList<SiteResult, object>, "busy" | "read" | "write">;
};

export function ConsentBox({ result, sent, list }: ConsentBoxProps) {
  const { lang, stores, closeToast } = useStaff();
  const t = useSiteTexts();
  const hintId = useId();
  const { consentConfirmed: isConfirmed, beforeMediaId, afterMediaId } = result;
  /** Consent isn't given for a photo that a colleague has put there meanwhile. */
  function confirmation() {
    if (stores.toast.shown.read()?.text === NEW_PHOTO[lang]) closeToast();
    const photos = { beforeMediaId, afterMediaId };
    return { consentConfirmed: true, seen: withSeen(photos, [photos, ...sent()]).seen };
  }
  return (
    <div className={styles.box}>
      <label>
        <input
          type="checkbox"
          // It belongs to no form: Enter would save the one around it.
          form=""
          checked={isConfirmed}
          aria-disabled={list.busy}
          aria-describedby={hintId}
          onChange={({ nativeEvent }) => {
            // The second click of a double click would give back the consent that the first one took.
            if (isSecondPress(nativeEvent as UIEvent)) return;
            void list.write(
              result,
              isConfirmed ? { consentConfirmed: false, published: false } : confirmation(),
            );
          }}
          data-result-consent=""
        />
        {t.wrConsent}
      </label>
      <p id={hintId} className={form.hint}>
        {isConfirmed ? t.wrConsentHint : t.wrConsentRequired}
      </p>
      {list.read.failure !== undefined && (
        <p role="alert" className={styles.uncertain}>
          {COPY[lang]}
        </p>
      )}
    </div>
  );
}
