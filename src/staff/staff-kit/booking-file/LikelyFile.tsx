// A file with somebody's phone number, as a button. Families share phones, so it says whose it is, and when that is most likely
// somebody else.
import type { Patient } from "../../../data/records/patients.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { isNamedOtherwise } from "../../../data/tables/likeliest-first.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { FileOf } from "../board/OtherFile.tsx";
import styles from "./FileOffer.module.css";

const OTHER_NAME = { en: "Another name", ar: "الاسم مختلف" };

type OtherNameProps = {
  /** Who may be its patient. */
  who: Parameters<typeof isNamedOtherwise>[0];
  file: Patient;
};

type LikelyFileProps = OtherNameProps & {
  /** In place of the age. */
  mark?: string | null;
  onClick: (button: HTMLElement) => void;
};

export function LikelyFile({ who, file, mark, onClick }: LikelyFileProps) {
  const { isAr, t } = useStaff();
  const detail = mark ?? (file.age !== null && t.patientAge(file.age));
  return (
    <button
      type="button"
      className={styles.likeliest}
      onClick={({ currentTarget }) => onClick(currentTarget)}
      data-file-likeliest={file.id}
    >
      <Icon name="file" />
      <FileOf name={inLanguage(file.fullName, file.fullNameAr, isAr)} />
      {detail && <span>{detail}</span>}
      <OtherName who={who} file={file} />
    </button>
  );
}

export function OtherName({ who, file }: OtherNameProps) {
  const { lang } = useStaff();
  return isNamedOtherwise(who, file) && <strong className={styles.otherName}>{OTHER_NAME[lang]}</strong>;
}
