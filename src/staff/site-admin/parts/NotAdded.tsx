// Names the pictures that were chosen and couldn't be added. The message that said why is soon gone.
import form from "../../staff-kit/admin-form/admin-form.module.css";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./NotAdded.module.css";
import type { ChosenPictures } from "./use-chosen-pictures.ts";

const NOT_ADDED = { en: "Not added:", ar: "صور لم تُضَف:" };

export function NotAdded({ pictures }: { pictures: ChosenPictures }) {
  const { lang, t } = useStaff();
  const { notAdded, tryAgain, giveUp } = pictures;
  if (notAdded.length === 0) return null;
  return (
    <div className={form.buttons} data-not-added="">
      <p className={styles.names}>
        {NOT_ADDED[lang]} <bdi>{notAdded.join(", ")}</bdi>
      </p>
      <button type="button" data-btn="back" onClick={tryAgain}>
        {t.staffRetry}
      </button>
      <button type="button" data-btn="danger" onClick={giveUp}>
        {t.cancel}
      </button>
    </div>
  );
}
