// Says whose file a booking leads to, when that is not the person it is for.
import { nameOfOtherFile } from "../../../data/tables/name-on-file.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./OtherFile.module.css";

const COPY = { en: { fileOf: "File of" }, ar: { fileOf: "ملف" } };

type OtherFileProps = { booking: Parameters<typeof nameOfOtherFile>[0] };

export function OtherFile({ booking }: OtherFileProps) {
  const { isAr } = useStaff();
  const name = nameOfOtherFile(booking, isAr);
  return (
    name && (
      <span className={styles.file} data-role="other-file">
        <Icon name="file" />
        <FileOf name={name} />
      </span>
    )
  );
}

export function FileOf({ name }: { name: string }) {
  const { lang } = useStaff();
  return (
    <span>
      {COPY[lang].fileOf} <bdi {...AUTO_DIR}>{name}</bdi>
    </span>
  );
}
