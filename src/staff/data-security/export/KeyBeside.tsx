// The recovery key of the archive that is being downloaded. Once the archive is in its folder the key is written there too,
// if the owner wants that. When this page doesn't have the key, the owner reads that they need it.
import { useEffect, useRef, useState } from "react";
import type { Id } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { recoveryKeyFileText } from "../recovery-key/key-file.ts";
import type { useArchiveDownload } from "../transfers/use-archive-download.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./KeyBeside.module.css";
import { forgetKey, useReceivedKeys } from "./received-keys.ts";

type KeyBesideProps = { jobId: Id; download: ReturnType<typeof useArchiveDownload> };

export function KeyBeside({ jobId, download }: KeyBesideProps) {
  const { isAr, session } = useStaff();
  const texts = useDataSecurityTexts();
  const zone = useClinicZone();
  const { save } = useGuardedWrite();
  const [isWanted, setWanted] = useState(false);
  /** The folder that has the key already. */
  const [writtenTo, setWrittenTo] = useState<string | null>(null);
  const key = useReceivedKeys().find((each) => each.jobId === jobId && each.isKept);
  const { phase, directory } = download.progress;
  const isDue = isWanted && key !== undefined && phase === "done";

  async function write() {
    if (!key) return;
    const clinicName = inLanguage(session.clinic.name, session.clinic.nameAr, isAr);
    const text = recoveryKeyFileText({ display: key.display, clinicName, texts, zone });
    const isWritten = await save(
      () => download.writeKeyFile(text),
      () => texts.dsKeyNotBeside,
    );
    if (!isWritten) return setWanted(false);
    setWrittenTo(directory);
    forgetKey(jobId);
  }
  const latest = useRef(write);
  latest.current = write;
  useEffect(() => {
    if (isDue) void latest.current();
  }, [isDue]);

  if (phase === "done" && writtenTo !== null && writtenTo === directory)
    return <p role="status">{texts.dsKeyIsBeside}</p>;
  if (!key) return <p className={styles.needed}>{texts.dsArchNeedsKey}</p>;
  return (
    <label className={styles.beside}>
      <input type="checkbox" checked={isWanted} onChange={() => setWanted(!isWanted)} data-ds-key-beside="" />
      {texts.dsKeyBeside}
    </label>
  );
}
