// Stands above the page while the platform's operator looks at the portal in a patient's name.
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { fetchPage } from "../../shell/routes/page-loader.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import type { PortalTexts } from "../dictionary/en.ts";
import { forgetPreview } from "./boot.ts";
import { NoticeIcon } from "./NoticeIcon.tsx";
import styles from "./PreviewBanner.module.css";

export function PreviewBanner({ t }: { t: PortalTexts }) {
  const router = useShellRouter();
  const exit = async () => {
    forgetPreview();
    // With the staff's pages comes what renews the operator's own session, which the platform asks for here.
    await fetchPage("/app/superadmin").catch(() => {});
    await apiFetch("/api/staff/superadmin/exit", { method: "POST" }).catch(() => {});
    router.push("/app/superadmin");
  };
  return (
    <div className={styles.banner} role="status" data-portal-impersonation="">
      <NoticeIcon name="eye" size={20} />
      <span className={styles.text}>{t.saPortalBanner}</span>
      <button
        type="button"
        className={styles.exit}
        data-btn=""
        data-portal-impersonation-exit=""
        onClick={exit}
      >
        {t.saPortalExit}
      </button>
    </div>
  );
}
