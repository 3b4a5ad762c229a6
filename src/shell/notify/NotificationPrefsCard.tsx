// The card in which the signed-in person chooses how alerts show on this device, and sends a test alert.
import { type CSSProperties, useEffect, useLayoutEffect, useRef, useState } from "react";
import {
  DEFAULT_NOTIFICATION_PREFS,
  type NotifyDetailLevel,
  type NotifyPrefs,
} from "../../data/tables/notify-detail.ts";
import type { Surface } from "../boot/language.ts";
import { useDocIsArabic } from "../boot/use-doc-is-arabic.ts";
import { type NotificationCapability, notificationCapability, notifyFeatures } from "./capability.ts";
import { deliverLocalNotification, type LocalDeliveryResult } from "./local-alerts.ts";
import styles from "./NotifyCards.module.css";
import { NotifyDetailPicker, NotifyToggleRow } from "./notify-controls.tsx";
import { notifyPrefsCopy } from "./notify-prefs-copy.ts";
import { adoptNotifyPrefs, readNotifyPrefs, writeNotifyPrefs } from "./preferences.ts";
import {
  type PushSyncResult,
  syncNotifyDetailToServer,
  syncNotifyPrefsToServer,
} from "./push-registration.ts";
import { followWebPush } from "./web-push.ts";

/**
 * The tables below hold keys of the copy instead of texts, so what is already shown follows a
 * change of language at the next render.
 */
type Copy = ReturnType<typeof notifyPrefsCopy>;
/**
 * The outcomes of a sync, except that “sent” is shown as “saved”, plus the time while it is still
 * running.
 */
type DetailStatus = "saving" | "saved" | Exclude<PushSyncResult, "sent">;

/**
 * `none` is here only because the record must cover every capability: the card draws nothing in
 * that case.
 */
const SURFACE_NAMES: Record<NotificationCapability, keyof Copy> = {
  "native-desktop": "surfaceDesktop",
  "native-android": "surfaceAndroid",
  webpush: "surfaceWeb",
  none: "surfaceWeb",
};
const DETAIL_HINTS: Record<NotifyDetailLevel, keyof Copy> = {
  full: "detailFullHint",
  brief: "detailBriefHint",
  private: "detailPrivateHint",
};
const DETAIL_STATUS: Record<DetailStatus, keyof Copy> = {
  saving: "detailSaving",
  saved: "detailSaved",
  "no-row": "detailNoRow",
  "not-stored": "detailNotStored",
  failed: "detailFailed",
};
/**
 * Only the reasons with a text of their own. For all others `sendTest` falls back to `testFailed`.
 */
const TEST_RESULTS: Partial<Record<LocalDeliveryResult["reason"], keyof Copy>> = {
  ok: "testOk",
  "popup-off": "testPopupOff",
  "no-permission": "testNoPerm",
};

type Props = { surface: Surface; identity: string | null; wrapperStyle?: CSSProperties };

/**
 * Each change is written on the device and shown at once, then sent to the server. Only the level
 * of detail waits for the server's answer and may be taken back. `identity` selects whose
 * preferences are read and written.
 */
export function NotificationPrefsCard({ surface, identity, wrapperStyle }: Props) {
  const t = notifyPrefsCopy(useDocIsArabic());
  // The first render draws nothing. The layout effect below then sets the real capability and
  // preferences before the browser paints, so the defaults don't flash up.
  const [capability, setCapability] = useState<NotificationCapability>("none");
  const [prefs, setPrefs] = useState(DEFAULT_NOTIFICATION_PREFS);
  // The newest preferences, for functions that outlive a render. After an `await`, `prefs` would
  // still be the value from when the function started. Whoever sets the state must therefore set
  // this too.
  const latest = useRef(prefs);
  const [detailStatus, setDetailStatus] = useState<DetailStatus>();
  const [testResult, setTestResult] = useState<keyof Copy>();

  // Sets the ref and the state together. The ref counts immediately, the state only from the next
  // render.
  const show = (next: NotifyPrefs) => setPrefs((latest.current = next));
  useLayoutEffect(() => {
    setCapability(notificationCapability());
    setPrefs((latest.current = adoptNotifyPrefs(identity)));
  }, [identity]);

  // "Turn notifications on first" goes away as soon as the person has done so.
  useEffect(() => followWebPush(() => setDetailStatus((now) => (now === "no-row" ? undefined : now))), []);

  // Another tab may change them too.
  useEffect(() => {
    // Browsers send `storage` to the other tabs, not to the one that wrote, so the card's own
    // changes don't come back through here.
    const follow = () => setPrefs((latest.current = readNotifyPrefs(identity)));
    window.addEventListener("storage", follow);
    return () => window.removeEventListener("storage", follow);
  }, [identity]);

  /** Keeps these changes, together with others made meanwhile. */
  function keep(changes: Partial<NotifyPrefs>) {
    // Shows what `writeNotifyPrefs` returns, not what was asked for. The changes go on top of
    // `latest`, so two quick ones don't undo each other.
    show(writeNotifyPrefs({ ...latest.current, ...changes }, identity));
    // The result of a test sent under the earlier preferences may no longer hold.
    setTestResult(undefined);
  }
  // Reads `latest` when it is called, so it sends the state of that moment. Nobody waits for it,
  // and the card shows nothing of its outcome.
  const mirror = () => void syncNotifyPrefsToServer(surface, latest.current);

  function toggle(changes: Partial<NotifyPrefs>) {
    keep(changes);
    // While a level of detail is being saved, this waits: `chooseDetail` sends all preferences afterwards.
    if (detailStatus !== "saving") mirror();
  }

  // Shows the new level first and takes it back if the server didn't store it. Going from `full`
  // to `private` with the answer `failed` puts `full` back, while a sound switched off in the
  // meantime stays off, because `keep` changes only `detail`.
  async function chooseDetail(detail: NotifyDetailLevel) {
    const before = latest.current.detail;
    // One save at a time. A second one would take the unconfirmed level for `before` and could put
    // that back after a failure.
    if (detail === before || detailStatus === "saving") return;
    keep({ detail });
    setDetailStatus("saving");
    const result = await syncNotifyDetailToServer(surface, detail);
    // `no-row` is not among these: the choice then stays on this device, though the server has no
    // registration to store it with.
    if (result === "not-stored" || result === "failed") keep({ detail: before });
    setDetailStatus(result === "sent" ? "saved" : result);
    // Also after a failure: the server may have stored the level without confirming it.
    if (result !== "no-row") mirror();
  }

  async function sendTest() {
    // Asks only while the person hasn't decided. If the request itself fails, the delivery below
    // still runs, and its reason decides what the card says.
    if (capability === "webpush" && Notification.permission === "default") {
      await Notification.requestPermission().catch(() => {});
    }
    const { reason } = await deliverLocalNotification(
      {
        title: t.testTitle,
        body: t.testBody,
        kind: "test",
        pushKind: "test",
        url: surface === "portal" ? "/portal" : "/app",
        tag: "tvr-test",
      },
      { identity },
    );
    setTestResult(TEST_RESULTS[reason] ?? "testFailed");
  }

  // This has to stay below all the hooks: React needs the same hooks in the same order at each
  // render, and the capability changes after the first one.
  if (capability === "none") return null;
  const isDesktop = capability === "native-desktop";
  // The Windows app raises its alerts itself, so there is no registration that somebody could turn on.
  const isAlone = isDesktop && detailStatus === "no-row";
  // In the settings, the card stands in a section with a title of its own.
  const level = surface === "portal" ? 2 : 3;
  // Links the picker to its heading. The surface is part of it because an id must be unique in the
  // page.
  const headingId = `tvr-notify-detail-${surface}`;
  return (
    <section
      className={styles.card}
      style={wrapperStyle}
      data-notify-card={surface}
      data-notify-cap={capability}
    >
      <header>
        <h3 aria-level={level}>
          {t.title} <span className={styles.chip}>{t[SURFACE_NAMES[capability]]}</span>
        </h3>
        <p>{t.hint}</p>
      </header>

      <div>
        <NotifyToggleRow
          id="popup"
          on={prefs.popup}
          onChange={(popup) => toggle({ popup })}
          label={t.popup}
          hint={`${t.popupHint} ${isDesktop ? t.popupOffDesktop : t.popupOff}`}
        />
        <NotifyToggleRow
          id="sound"
          on={prefs.sound}
          onChange={(sound) => toggle({ sound })}
          label={t.sound}
          hint={t.soundHint}
          disabled={!prefs.popup}
        />
        {notifyFeatures(capability).vibrate ? (
          <NotifyToggleRow
            id="vibrate"
            on={prefs.vibrate}
            onChange={(vibrate) => toggle({ vibrate })}
            label={t.vibrate}
            hint={t.vibrateHint}
            disabled={!prefs.popup}
          />
        ) : (
          <p className={styles.small} data-notify-vibrate="unavailable">
            {t.noVibrator}
          </p>
        )}
      </div>

      <div className={styles.detail} data-notify-detail-row="">
        <div>
          <h4 aria-level={level + 1} id={headingId}>
            {t.detail}
          </h4>
          <p>{t.detailHint}</p>
        </div>
        <NotifyDetailPicker
          value={prefs.detail}
          onChange={chooseDetail}
          labels={{ full: t.detailFull, brief: t.detailBrief, private: t.detailPrivate }}
          labelledBy={headingId}
          busy={detailStatus === "saving"}
        />
        <p
          className={detailStatus === "failed" || detailStatus === "not-stored" ? styles.failed : styles.told}
          role="status"
          data-notify-detail-result=""
          data-notify-detail-state={detailStatus}
        >
          {detailStatus && t[DETAIL_STATUS[isAlone ? "saved" : detailStatus]]}
        </p>
        <p data-notify-detail-explain="">{t[DETAIL_HINTS[prefs.detail]]}</p>
        <p className={styles.small} data-notify-detail-scope="">
          {t.detailUnaffected}
        </p>
      </div>

      <div className={styles.line}>
        <button type="button" data-btn="back" data-notify-btn="test" onClick={sendTest}>
          {t.testBtn}
        </button>
        <p className={styles.told} role="status" data-notify-result="">
          {testResult && t[testResult]}
        </p>
      </div>
    </section>
  );
}
