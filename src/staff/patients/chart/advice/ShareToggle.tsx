// Whether the patient sees it. Only dentists may change that for something stored; the clinic refuses others.
import { Icon } from "../../../../kit/Icon.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./ShareToggle.module.css";

/**
 * Draws a button that says whether the patient sees something, with a note beside it while they
 * don't. It keeps no state: `onToggle` only reports the press, and the icon, the words and
 * `aria-pressed` change when the caller passes another `shared`.
 */
type ShareToggleProps = { shared: boolean; onToggle: () => void; dataRole?: string; disabled?: boolean };

export function ShareToggle({ shared, onToggle, dataRole, disabled }: ShareToggleProps) {
  const { t } = useStaff();
  return (
    <span className={styles.share}>
      <button
        type="button"
        className={styles.toggle}
        data-role={dataRole}
        data-tap44=""
        aria-pressed={shared}
        title={shared ? t.shareOnNote : t.shareOffNote}
        disabled={disabled}
        onClick={onToggle}
      >
        <Icon name={shared ? "eye" : "hidden"} /> {shared ? t.rxSharedTag : t.rxHiddenTag}
      </button>
      {!shared && <small>{t.shareOffNote}</small>}
    </span>
  );
}
