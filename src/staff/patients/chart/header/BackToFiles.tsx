/*
 * Renders the button that leads from a chart back to the list of patients. A press that
 * isSecondPress recognises does nothing; another one hands backToList a callback that pushes
 * /app/profiles.
 */
import { Icon } from "../../../../kit/Icon.tsx";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { backToList, useShellRouter } from "../../../../shell/routes/router.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./BackToFiles.module.css";

export function BackToFiles() {
  const { t } = useStaff();
  const router = useShellRouter();
  return (
    <button
      type="button"
      className={styles.back}
      data-btn="back"
      data-role="profile-back"
      onClick={(event) => isSecondPress(event) || backToList(() => router.push("/app/profiles"))}
    >
      <Icon name="back" />
      {t.pvBackToProfiles}
    </button>
  );
}
