// Says whose file a booking leads to, when that is not the person it is for, and when it may be for somebody else than the
// person whose name it has.
import type { Reservation } from "../../../data/records/bookings.ts";
import { nameOfOtherFile } from "../../../data/tables/name-on-file.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./OtherFile.module.css";

const COPY = {
  en: { fileOf: "File of", perhaps: "May be for somebody else" },
  ar: { fileOf: "ملف", perhaps: "قد يكون الحجز لشخص آخر" },
};

type OtherFileProps = {
  booking: Parameters<typeof nameOfOtherFile>[0] & Pick<Reservation, "perhapsOf">;
};

export function OtherFile({ booking }: OtherFileProps) {
  const { lang, isAr } = useStaff();
  const name = nameOfOtherFile(booking, isAr);
  if (!name && !booking.perhapsOf) return null;
  return (
    <span className={styles.file} data-role="other-file">
      <Icon name={name ? "file" : "person"} />
      {name ? <FileOf name={name} /> : COPY[lang].perhaps}
    </span>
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
