// Saves what a call answered as a file, and says in one line whether that worked.
import { useState } from "react";
import { deliverFile, type FileDeliveryResult } from "../../shell/files/deliver-file.ts";
import { useRecordsPage } from "./page-context.ts";
import styles from "./records.module.css";

/**
 * Three of the keys are the names of delivery ways and are looked up by the outcome's seam, so
 * they must match those names exactly.
 */
const COPY = {
  en: {
    save: "Save as a file",
    chooser: "Save the file",
    "desktop-save": "Saved:",
    "phone-share": "The file was shared.",
    "web-anchor": "The file went to this browser’s downloads.",
    cancelled: "Cancelled. Nothing was saved.",
    failed: "The file couldn’t be saved.",
  },
  ar: {
    save: "حفظ كملف",
    chooser: "حفظ الملف",
    "desktop-save": "حُفظ الملف هنا:",
    "phone-share": "تمت مشاركة الملف.",
    "web-anchor": "الملف في تنزيلات المتصفح.",
    cancelled: "أُلغي الحفظ، ولم يُحفظ شيء.",
    failed: "تعذّر حفظ الملف.",
  },
};

export function SaveAnswer({ json, name }: { json: string; name: string }) {
  const { lang } = useRecordsPage();
  // Null until the first save, then "saving", and at the end either "failed" or the result object.
  // As typeof null is "object" too, the rendering also tests that the outcome is there.
  const [outcome, setOutcome] = useState<FileDeliveryResult | "saving" | "failed" | null>(null);
  const t = COPY[lang];

  async function save() {
    // The button is marked with aria-disabled, which keeps its focus but doesn't stop clicks. This
    // line is what ignores a second click during a save.
    if (outcome === "saving") return;
    setOutcome("saving");
    const file = new Blob([json], { type: "application/json" });
    try {
      // A cancelled save comes back as a result, not as an exception, so it gets a status line and
      // no alert. A path is shown only after a desktop save.
      setOutcome(await deliverFile(file, `${name}.json`, { chooserTitle: t.chooser }));
    } catch {
      // Leaving "saving" here matters as much as the message: the guard above would otherwise
      // block another try.
      setOutcome("failed");
    }
  }
  return (
    <div className={styles.row}>
      <button type="button" data-btn="back" aria-disabled={outcome === "saving"} onClick={save}>
        {t.save}
      </button>
      {outcome === "failed" && (
        <p role="alert" className={styles.failure}>
          {t.failed}
        </p>
      )}
      {typeof outcome === "object" && outcome && (
        <p role="status">
          {outcome.cancelled ? t.cancelled : t[outcome.seam]}{" "}
          {outcome.seam === "desktop-save" && <bdi>{outcome.path}</bdi>}
        </p>
      )}
    </div>
  );
}
