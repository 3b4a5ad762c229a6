// Shows a new recovery key, the only time that anybody sees it. So the dialog closes through its last button alone, and
// only for who says that the key is kept.

import { useId, useState } from "react";
import {
  KEY_SYMBOLS,
  keyGroups,
  parseRecoveryKey,
  RECOVERY_KEY_FORMAT,
} from "../../../data/tables/recovery-key.ts";
import { copyText } from "../../../kit/copy-text.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { deliverFile } from "../../../shell/files/deliver-file.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import { recoveryKeyFileText } from "./key-file.ts";
import styles from "./RecoveryKeyReveal.module.css";

/**
 * What is shown, copied and filed all comes from `display`. It is also parsed here, but only to
 * decide on the warning.
 */
type RevealProps = {
  /** The key as the platform wrote it. */
  display: string;
  clinicName: string;
  onAcknowledged: () => void;
};

/**
 * The layer wants a handler for closing. One that does nothing leaves `onAcknowledged` as the only
 * way out.
 */
const stayOpen = () => {};

/**
 * The three flags are independent: the last button looks at `isKept` alone, so an owner who wrote
 * the key on paper can go on without copying or saving. Taking the tick away disables the button
 * again. A key that doesn't parse adds a warning but blocks nothing, because this may be the only
 * chance to keep it.
 */
export function RecoveryKeyReveal({ display, clinicName, onAcknowledged }: RevealProps) {
  const { t } = useStaff();
  const texts = useDataSecurityTexts();
  const zone = useClinicZone();
  // Runs `saveFile` for the button, which also hands it the words for a failed save.
  const { save } = useGuardedWrite();
  // Once set, this and `isCopied` stay set while the dialog is open, even if a later attempt
  // fails.
  const [isSaved, setSaved] = useState(false);
  const [isCopied, setCopied] = useState(false);
  const [isKept, setKept] = useState(false);
  const titleId = useId();

  // Builds the text at the press, so the day in the file is the day of saving. A failure is left
  // to go up to `save`; catching it here would hide it from the owner.
  async function saveFile() {
    const text = recoveryKeyFileText({ display, clinicName, texts, zone });
    const file = new Blob([text], { type: "text/plain;charset=utf-8" });
    const { cancelled } = await deliverFile(file, "backup key.txt", { chooserTitle: texts.dsRkDownload });
    // Closing the chooser is no error, but it leaves no file either, so it must not earn the tick.
    if (!cancelled) setSaved(true);
  }
  // The button changes only when `copyText` says that it worked. Otherwise it keeps its old name
  // and can be pressed again.
  const copy = async () => (await copyText(display)) && setCopied(true);

  return (
    <Layer kind="dialog" onClose={stayOpen} aria-labelledby={titleId} className={styles.reveal}>
      <h2 id={titleId} tabIndex={-1} data-first-focus="">
        {texts.dsRkTitle}
      </h2>
      <p>{texts.dsRkLede}</p>
      <div>
        <code className={styles.key} dir="ltr" translate="no">
          {keyGroups(display).map((group, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same group may come twice, and their order never changes
            <span key={place}>{group}</span>
          ))}
        </code>
        <p className={styles.note}>
          <bdi dir="ltr">
            {KEY_SYMBOLS} · {RECOVERY_KEY_FORMAT}
          </bdi>
          {" — "}
          {texts.dsRkFormatNote}
        </p>
        {parseRecoveryKey(display).state !== "ok" && <p className={styles.doubt}>{texts.dsRkUnparseable}</p>}
      </div>
      <div className={styles.buttons}>
        <button type="button" data-btn="solid" onClick={() => void save(saveFile, () => t.fileSaveFailed)}>
          {isSaved && <Icon name="tick" />} {texts.dsRkDownload}
        </button>
        <button type="button" data-btn="back" onClick={() => void copy()}>
          {isCopied && <Icon name="tick" />} {isCopied ? texts.dsRkCopied : texts.dsRkCopy}
        </button>
      </div>
      <div className={styles.warning}>
        <strong>{texts.dsRkPermanent}</strong>
        <p>{texts.dsRkCannot}</p>
      </div>
      <p className={styles.note}>{texts.dsRkNeverStore}</p>
      <label className={styles.kept}>
        <input type="checkbox" checked={isKept} onChange={() => setKept(!isKept)} />
        {texts.dsRkAck}
      </label>
      <button type="button" data-btn="solid" disabled={!isKept} onClick={onAcknowledged}>
        {texts.dsRkDone}
      </button>
    </Layer>
  );
}
