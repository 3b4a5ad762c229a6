// The recovery key of the archive that is being downloaded. Once the archive is in its folder the key is written there too,
// if the owner wants that. When this page doesn't have the key, the owner reads that they need it.
import type { Id } from "../../../data/records/session.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { recoveryKeyFileText } from "../recovery-key/key-file.ts";
import type { useArchiveDownload } from "../transfers/use-archive-download.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./KeyBeside.module.css";
import { useReceivedKeys, wantKeyFile } from "./received-keys.ts";

type KeyBesideProps = { jobId: Id; download: ReturnType<typeof useArchiveDownload> };

export function KeyBeside({ jobId, download }: KeyBesideProps) {
  const { isAr, session } = useStaff();
  const texts = useDataSecurityTexts();
  const zone = useClinicZone();
  const key = useReceivedKeys().find((each) => each.jobId === jobId && each.isKept);

  if (download.keyFile === "written") return <p role="status">{texts.dsKeyIsBeside}</p>;

  function change(isWanted: boolean) {
    const clinicName = inLanguage(session.clinic.name, session.clinic.nameAr, isAr);
    const text = recoveryKeyFileText({ display: key?.display ?? "", clinicName, texts, zone });
    wantKeyFile(jobId, isWanted ? text : undefined);
    void download.writeKeyFile();
  }
  return (
    <>
      {download.keyFile === "refused" && (
        <p role="alert" className={styles.refused}>
          {texts.dsKeyNotBeside}
        </p>
      )}
      {key ? (
        <label className={styles.beside}>
          <input
            type="checkbox"
            checked={key.file !== undefined}
            onChange={({ target }) => change(target.checked)}
            data-ds-key-beside=""
          />
          {texts.dsKeyBeside}
        </label>
      ) : (
        <p className={styles.needed}>{texts.dsArchNeedsKey}</p>
      )}
    </>
  );
}
