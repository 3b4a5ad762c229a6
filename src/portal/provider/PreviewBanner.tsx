// Stands above the page while the platform's operator looks at the portal in a patient's name.
import { useOneWrite } from "../../kit/use-one-write.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { usePortal } from "../portal-context.ts";
import { NoticeIcon } from "./NoticeIcon.tsx";
import styles from "./PreviewBanner.module.css";

export function PreviewBanner() {
  const { t, logout } = usePortal();
  const router = useShellRouter();
  const { busy, run } = useOneWrite();
  // The work goes through run, whose busy flag marks the button below. The mark is aria-disabled
  // and not disabled, so the button keeps its focus and still receives clicks while the exit is
  // under way.
  const exit = () =>
    run(async () => {
      // Has to finish before the route changes. If it rejects, the push is never reached and the
      // operator stays on the portal page.
      await logout();
      router.push("/app/superadmin");
    });
  return (
    <div className={styles.banner} role="status" data-portal-impersonation="">
      <NoticeIcon name="eye" size={20} />
      <span className={styles.text}>{t.saPortalBanner}</span>
      <button
        type="button"
        className={styles.exit}
        data-btn=""
        data-portal-impersonation-exit=""
        aria-disabled={busy}
        onClick={exit}
      >
        {t.saPortalExit}
      </button>
    </div>
  );
}
