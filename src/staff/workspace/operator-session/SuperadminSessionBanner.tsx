// Shows above every staff screen while the operator is in somebody's seat: whose it is, the time left, and a button to
// leave it.

import { useState } from "react";
import { writesUnderWay } from "../../../data/offline/writes/under-way.ts";
import { unansweredWrites } from "../../../data/requests/api-fetch.ts";
import { clinicNow } from "../../../data/requests/clinic-clock.ts";
import { leaveClinic } from "../../../data/requests/leave-clinic.ts";
import { staffFetch } from "../../../data/requests/staff-fetch.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { fmtTimeLeft } from "../../../data/tables/time-left.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useVisibleInterval } from "../../../kit/use-visible-interval.ts";
import { loadAnew } from "../../../shell/auth/load-anew.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import type { StaffTexts } from "../dictionary/en.ts";
import { clearStoredLens } from "../staff-lens.ts";
import { bannerHeight } from "./banner-height.ts";
import styles from "./operator-session.module.css";
import { roleLabel } from "./role-label.ts";
import type { OperatorSwitch } from "./use-operator-switch.ts";

const EXIT_MS = 5000;

type BannerProps = {
  status: OperatorSwitch;
  isAr: boolean;
  t: StaffTexts;
  /** The session of that seat has not loaded yet. */
  recovering: boolean;
};

export function SuperadminSessionBanner({ status, isAr, t, recovering }: BannerProps) {
  const { busy, run } = useOneWrite();
  const { role, expiresAt } = status;
  const seatName = inLanguage(status.seatName, status.seatNameAr, isAr);
  const clinicName = inLanguage(status.clinicName, status.clinicNameAr, isAr);
  const label = roleLabel(role, t);
  return (
    <div
      role="status"
      aria-live="polite"
      className={styles.banner}
      style={{ height: bannerHeight(status) }}
      dir={isAr ? "rtl" : "ltr"}
      data-superadmin-banner=""
      data-superadmin-recovery={recovering ? "" : undefined}
    >
      <Icon name="eye" />
      <p className={styles.who}>
        <span className={styles.aside}>{t.saBannerBrowsingAs} </span>
        <b {...AUTO_DIR}>{seatName}</b>
        <span className={styles.aside}>
          {label && ` — ${label}`}
          {clinicName && (
            <>
              {` ${t.saBannerIn} `}
              <b {...AUTO_DIR}>{clinicName}</b>
            </>
          )}
        </span>
      </p>
      {expiresAt !== null && <Countdown until={expiresAt} t={t} />}
      <button type="button" disabled={busy} onClick={() => run(leaveSeat)} data-superadmin-exit="">
        <Icon name="go" />
        {t.saBannerExit}
      </button>
    </div>
  );
}

/** Only shows the time left. The server ends the session in the seat. */
function Countdown({ until, t }: { until?: string; t: StaffTexts }) {
  const [now, setNow] = useState(clinicNow);
  useVisibleInterval(() => setNow(clinicNow()), 1000);
  const left = fmtTimeLeft(Math.max(0, Date.parse(until ?? "") - now) || 0);
  return (
    // screen readers don't read a timer out every second
    <p role="timer" className={styles.countdown} data-superadmin-countdown="">
      <span className={styles.aside}>{t.saBannerExpires} </span>
      <b dir="ltr">{left}</b>
    </p>
  );
}

/** Leads to the operator's console even if the server refuses or doesn't answer. The gate there checks the session. */
async function leaveSeat(): Promise<void> {
  // The clinic refuses what is still being saved there once the operator has left.
  await withinTime(Promise.allSettled([...writesUnderWay(), ...unansweredWrites()]), EXIT_MS).catch(() => {});
  await withinTime(leaveClinic(staffFetch), EXIT_MS).catch(() => {});
  clearStoredLens();
  loadAnew("/app/superadmin");
}
