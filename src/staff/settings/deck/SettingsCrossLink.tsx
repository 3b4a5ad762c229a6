// Leads from one section to another, which holds what people look for here too.
import { Icon } from "../../../kit/Icon.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import arrows from "./arrows.module.css";
import styles from "./SettingsCrossLink.module.css";

type SettingsCrossLinkProps = {
  /**
   * Just these two keys are allowed. The component looks the text up itself, so callers pass no
   * translated words.
   */
  label: "setCrossToApp" | "setCrossToTheme";
  testId: string;
  onGo: () => void;
};

/**
 * It knows nothing about sections: where the press leads is up to `onGo`, and `testId` only marks
 * the button for lookups.
 */
export function SettingsCrossLink({ label, testId, onGo }: SettingsCrossLinkProps) {
  const texts = useSettingsTexts();
  return (
    <button
      type="button"
      className={`${styles.link} ${arrows.onward}`}
      onClick={onGo}
      data-settings-crosslink={testId}
    >
      <span>{texts[label]}</span>
      <Icon name="onward" size={22} />
    </button>
  );
}
