// The text file in which the owner keeps a recovery key. It also says what the key is for, because it may be years until
// somebody needs it.
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { RECOVERY_KEY_FORMAT } from "../../../data/tables/recovery-key.ts";
import type { DataSecurityTexts } from "../use-data-security-texts.ts";

type KeyFile = {
  /** The key as the platform wrote it. */
  display: string;
  /** In the language of the texts. */
  clinicName: string;
  texts: DataSecurityTexts;
  /** The clinic's. The file tells its day, as the list of exports does. */
  zone: string;
};

const RULE = "=".repeat(60);

export const recoveryKeyFileText = ({ display, clinicName, texts, zone }: KeyFile): string =>
  [
    RULE,
    texts.dsRkFileTitle,
    RULE,
    "",
    display,
    "",
    `${texts.dsRkFileClinic}: ${clinicName}`,
    `${texts.dsRkFileIssued}: ${todayKeyInTz(zone)}`,
    `format: ${RECOVERY_KEY_FORMAT}`,
    "",
    texts.dsRkFileWhatFor,
    "",
    `* ${texts.dsRkPermanent}`,
    `* ${texts.dsRkCannot}`,
    "",
    RULE,
  ].join("\n");
