// One press makes the file of somebody whom the clinic doesn't know. Nobody shall get a second file, so it only shows once
// the clinic has answered that nobody has the booking's phone number or whole name. It comes into the free place beside the choice,
// where it moves nothing.
import { SEXES } from "../../../data/records/patients.ts";
import { phoneKey } from "../../../data/tables/phones.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./FileOffer.module.css";
import { type NewFileProps, notRefused, restNew } from "./FileOffer.tsx";
import { useFilesWithName } from "./use-files-with-name.ts";

const COPY = { en: "New file:", ar: "ملف جديد:" };

/** Shown where no file is offered. */
export function NewFile({ booking, onPick }: NewFileProps) {
  const { lang, t } = useStaff();
  const hasPhone = phoneKey(booking.mobilePhone) !== null;
  const { files } = useFilesWithName(booking, hasPhone);
  if (!hasPhone || !files || notRefused(booking, files).length > 0) return null;
  return (
    <fieldset ref={restNew} className={styles.newFile} aria-label={COPY[lang]}>
      {COPY[lang]}
      {SEXES.map((sex) => (
        <button
          key={sex}
          type="button"
          onClick={({ currentTarget }) => void onPick({ sex, isFirst: true }, currentTarget)}
          data-file-new={sex}
        >
          {t[sex]}
        </button>
      ))}
    </fieldset>
  );
}
