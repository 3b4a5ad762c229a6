// Says how many people have asked for a booking on the website and wait for the clinic's answer.
import { useShellRouter } from "../../shell/routes/router.ts";
import { useWaitingRequests } from "../../shell/services/waiting-requests.ts";
import { reloadScreen } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./WaitingRequests.module.css";

/**
 * Keyed by the same `lang` that the staff context gives, so a further language needs an entry here
 * too.
 */
const UNREAD = {
  en: "The booking requests couldn’t be read.",
  ar: "تعذّرت قراءة طلبات الحجز.",
};

/**
 * The one button has two uses: it opens the reservations when the count is known and reloads the
 * screen when it is not.
 */
export function WaitingRequests() {
  const { t, lang } = useStaff();
  const router = useShellRouter();
  const waiting = useWaitingRequests();
  // Zero and null differ: zero is a real answer and hides the notice, null means the count wasn't
  // read and must be shown. A loose test such as `!waiting` would hide both.
  if (waiting === 0) return null;
  // When false, `data-unread` becomes undefined and React leaves the attribute out.
  const isUnread = waiting === null;
  return (
    <div className={styles.notice} data-role="home-requests" data-unread={isUnread || undefined}>
      <p role={isUnread ? "status" : undefined} data-role="home-requests-count">
        {isUnread ? UNREAD[lang] : t.homeRequestsWaiting(waiting)}
      </p>
      {isUnread ? (
        <button type="button" data-btn="solid" data-role="home-requests-retry" onClick={reloadScreen}>
          {t.staffRetry}
        </button>
      ) : (
        <button
          type="button"
          data-btn="solid"
          data-role="home-requests-open"
          onClick={() => router.push("/app/reservations")}
        >
          {t.homeRequestsOpen}
        </button>
      )}
    </div>
  );
}
