// What the clinic has told the patient, how it reaches this phone, and the way to ask for the account's deletion.

import type { PatientAlert, PortalVisit } from "../../data/records/portal.ts";
import type { Id } from "../../data/records/session.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { Icon } from "../../kit/Icon.tsx";
import { NotificationPrefsCard } from "../../shell/notify/NotificationPrefsCard.tsx";
import { PushNotificationsCard } from "../../shell/notify/PushNotificationsCard.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppBtnDanger, ppCard, ppEmpty, ppType } from "../look/style-tokens.ts";
import { AlertRow } from "./AlertRow.tsx";
import styles from "./AlertsTab.module.css";
import { NextVisitCard } from "./NextVisitCard.tsx";
import { nextVisitSoon } from "./next-visit.ts";

/**
 * The tab keeps no state and reads no data itself. Both lists come ready from the parent, and both
 * actions go back to it through callbacks, so a change to either has to arrive as new props.
 */
type AlertsTabProps = {
  isAr: boolean;
  t: PortalTexts;
  /** An operator looks. Their device has nothing to do with the patient. */
  isPreview?: boolean;
  /**
   * Goes to the notification preferences as their `identity`, null included. With `isPreview` set
   * it isn't used, since that card is left out.
   */
  userId: Id | null;
  /**
   * Shown in the order given, without sorting or filtering. The ids serve as React keys, so two
   * alerts may not share one.
   */
  alertItems: PatientAlert[];
  /**
   * Searched for the one visit to remind of, not listed. Its order matters only between visits
   * that begin at the same time: the first one wins.
   */
  upcoming: PortalVisit[];
  /** The clinic's. */
  timezone: string;
  /**
   * Takes no argument, so the parent isn't told from which row it was called.
   */
  onRebook: () => void;
  /**
   * The button only calls this; nothing is deleted here. It stays in the preview as well, unlike
   * the device cards.
   */
  onDeleteAccount: () => void;
};

export function AlertsTab(props: AlertsTabProps) {
  const { isAr, t, isPreview, userId, alertItems, upcoming, timezone, onRebook, onDeleteAccount } = props;
  // Worked out anew at each render, without a timer of its own, so a visit that has begun leaves
  // the card at the next render. One in 30 hours gives a card; one in 50 gives null, and then an
  // empty `alertItems` brings up the message that there is nothing.
  const nextVisit = nextVisitSoon(upcoming, clinicNow(), timezone);
  // The list is guarded by `length > 0` because React would print a bare 0 on the page. The empty
  // message needs both a missing visit and an empty list, so it can't stand beneath a reminder.
  return (
    <>
      <header className={styles.head}>
        <h1 style={ppType.h1}>
          <Icon name="bell" size="0.9em" />
          {t.alertsTitle}
        </h1>
        <p className={styles.lede} style={ppType.body} data-r9-copy="alertsLede">
          {t.alertsLede}
        </p>
      </header>

      {nextVisit && <NextVisitCard isAr={isAr} t={t} visit={nextVisit} />}
      {alertItems.length > 0 && (
        <ul className={styles.alerts}>
          {alertItems.map((alert) => (
            <li key={alert.id}>
              <AlertRow isAr={isAr} t={t} alert={alert} timezone={timezone} onRebook={onRebook} />
            </li>
          ))}
        </ul>
      )}
      {!nextVisit && alertItems.length === 0 && (
        <div className={styles.empty} style={ppEmpty()}>
          <Icon name="tick" size={28} />
          <p style={ppType.h2}>{t.alertsEmpty}</p>
          <p className={styles.lede} style={ppType.small}>
            {t.alertsEmptyBody}
          </p>
        </div>
      )}

      {!isPreview && (
        <div className={styles.device}>
          <PushNotificationsCard
            surface="portal"
            wrapperStyle={ppCard({ marginBlockEnd: 14 })}
            recheckEnables
            strings={{
              title: t.pushCardTitle,
              hint: t.pushCardHint,
              hintOn: t.pushCardHintOn,
              enableBtn: t.pushEnableBtn,
              disableBtn: t.pushDisableBtn,
              enabledTag: t.pushEnabledTag,
              deniedHint: t.ppPushDeniedHint,
              unsupportedHint: t.pushUnsupportedHint,
              errorHint: t.pushErrorHint,
              recheckBtn: t.ppPushRetryBtn,
            }}
          />
          <NotificationPrefsCard
            surface="portal"
            identity={userId}
            wrapperStyle={ppCard({ marginBlockEnd: 14 })}
          />
        </div>
      )}

      <section
        className={styles.deletion}
        style={ppCard({ borderColor: "color-mix(in srgb, var(--danger) 24%, transparent)" })}
        aria-label={t.ppDeleteAccountTitle}
        data-clay=""
      >
        <h2 style={ppType.h2}>{t.ppDeleteAccountTitle}</h2>
        <p className={styles.lede} style={ppType.small} data-r9-copy="deleteAccountLede">
          {t.ppDeleteAccountLede}
        </p>
        <button
          type="button"
          data-btn="danger"
          style={ppBtnDanger()}
          onClick={onDeleteAccount}
          data-delete-account-open=""
        >
          {t.ppDeleteAccountCta}
        </button>
      </section>
    </>
  );
}
