// Says how many people have asked for a booking on the website and wait for the clinic's answer.
import { useShellRouter } from "../../shell/routes/router.ts";
import { useWaitingRequests } from "../../shell/services/waiting-requests.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./WaitingRequests.module.css";

export function WaitingRequests() {
  const { t } = useStaff();
  const router = useShellRouter();
  const waiting = useWaitingRequests();
  if (waiting === 0) return null;
  return (
    <div className={styles.notice} data-role="home-requests">
      <p data-role="home-requests-count">{t.homeRequestsWaiting(waiting)}</p>
      <button
        type="button"
        data-btn="solid"
        data-role="home-requests-open"
        onClick={() => router.push("/app/reservations")}
      >
        {t.homeRequestsOpen}
      </button>
    </div>
  );
}
