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
  en: "The clinic can’t be asked right now. Perhaps this case is public, perhaps it isn’t, whatever is shown here.",
  ar: "تعذّر الاتصال بالعيادة الآن. قد تكون هذه الحالة منشورة أو غير منشورة، مهما ظهر هنا.",
};

type ConsentBoxProps = {
  result: SiteResult;
  list: Pick<ContentList<SiteResult, object>, "busy" | "read" | "write">;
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
      {list.read.failure !== undefined && (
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
