// Stands in place of a screen whose code the server no longer has.
import { reloadForUpdate } from "../../../shell/boot/update-reload.ts";
import { useStaff } from "../staff-context.tsx";
import { OLD_PAGE } from "./old-page.ts";
import styles from "./screens.module.css";

export function OldPageNotice() {
  const { screen, reload } = OLD_PAGE[useStaff().lang];
  return (
    <>
      <p className={styles.notice} data-offline-route="unavailable">
        {screen}
      </p>
      <button type="button" className="on-ground" data-btn="solid" onClick={reloadForUpdate}>
        {reload}
      </button>
    </>
  );
}
