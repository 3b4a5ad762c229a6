// Whether the patient agrees that the photos of their case are published. It is written at once, whatever stands in the
// form.
import { useId } from "react";
import type { SiteResult } from "../../../data/records/site.ts";
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { ContentList } from "../parts/use-content-list.ts";
import { useSiteTexts } from "../parts/use-site-texts.ts";
import styles from "./ConsentBox.module.css";

const COPY = {
  en: "Your last change isn’t confirmed, and the clinic can’t be asked right now. The photos may be public, whatever is shown here.",
  ar: "لم يتأكّد حفظ تعديلك الأخير، ولا يمكن التحقّق منه الآن. قد تكون الصور منشورة مهما ظهر هنا.",
};

type ConsentBoxProps = {
  result: SiteResult;
  list: Pick<ContentList<SiteResult, object>, "busy" | "read" | "unclearId" | "write">;
};

export function ConsentBox({ result, list }: ConsentBoxProps) {
  const { lang } = useStaff();
  const t = useSiteTexts();
  const hintId = useId();
  const { consentConfirmed: isConfirmed } = result;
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
          onChange={() =>
            void list.write(
              result,
              isConfirmed ? { consentConfirmed: false, published: false } : { consentConfirmed: true },
            )
          }
          data-result-consent=""
        />
        {t.wrConsent}
      </label>
      <p id={hintId} className={form.hint}>
        {isConfirmed ? t.wrConsentHint : t.wrConsentRequired}
      </p>
      {list.unclearId === result.id && (
        <div role="alert" className={styles.uncertain}>
          <p>{COPY[lang]}</p>
          <button type="button" data-btn="back" onClick={() => void list.read.reload()}>
            {t.webReload}
          </button>
        </div>
      )}
    </div>
  );
}
