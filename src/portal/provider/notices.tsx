// What the portal shows instead of a page: that it is loading, or why it can't be opened here.
import { type ReactNode, useState } from "react";
import type { PortalTexts } from "../dictionary/en.ts";
import { PP_CLAY_SHADOW, ppBtnGhost, ppBtnPrimary, ppType } from "../look/style-tokens.ts";
import { NoticeIcon, type NoticeSign } from "./NoticeIcon.tsx";
import type { NoticeCopy } from "./notice-copy.ts";
import styles from "./notices.module.css";

/**
 * Both button styles start from this width, so any two buttons on one notice line up at the card's
 * full width.
 */
const fullWidth = { width: "100%" };
export const primary = ppBtnPrimary(fullWidth);
export const ghost = ppBtnGhost({ ...fullWidth, color: "var(--site-ink)", borderColor: "var(--site-line)" });

/**
 * The index signature lets a caller add attributes whose names begin with "data-", and those must
 * be strings, which is why the marks below are written as "".
 */
type NoticeProps = { title: string; body: string; icon?: NoticeSign; role?: string; children?: ReactNode } & {
  [mark: `data-${string}`]: string;
};

/**
 * What isn't named here gathers in `marks` and lands on the outer element, where pages and tests
 * can find a notice by its mark. The default role "status" lets a screen reader announce the
 * notice without interrupting; `children` holds the buttons, under the text.
 */
export function Notice({ title, body, icon, role = "status", children, ...marks }: NoticeProps) {
  return (
    <div className={styles.screen} role={role} {...marks}>
      <div className={styles.card} style={{ boxShadow: PP_CLAY_SHADOW }}>
        {icon && <NoticeIcon name={icon} size={34} />}
        <h1 style={ppType.h1}>{title}</h1>
        <p style={ppType.small}>{body}</p>
        {children}
      </div>
    </div>
  );
}

type BootScreenProps = { copy: NoticeCopy; platformDoor: boolean; clinicName: string };

export function BootScreen({ copy, platformDoor, clinicName }: BootScreenProps) {
  // The platform's own door ignores `clinicName`. At a clinic's door an empty name falls back to
  // `copy.portal`: "" gives the portal's general title, "Nakhla Clinic" gives that name. `door`
  // only feeds the data attribute.
  const [door, title, note] = platformDoor
    ? ["platform", copy.platformTitle, copy.platformNote]
    : ["tenant", clinicName || copy.portal, copy.loading];
  return (
    <div className={styles.screen} role="status" aria-live="polite" data-pp-boot="" data-pp-boot-door={door}>
      <span className={styles.ring} />
      <p style={ppType.h2} data-pp-boot-title="">
        {title}
      </p>
      <p className={styles.note} style={ppType.small} data-pp-boot-note="">
        {note}
      </p>
      <span className={`${styles.bar} skeleton`} />
      <span className={`${styles.bar} skeleton`} />
    </div>
  );
}

type RetryProps = { copy: NoticeCopy; onRetry: () => void };

/**
 * It shares its outer mark with `TroubleScreen`, so a selector for that mark finds either screen;
 * only this one marks its retry button as well.
 */
export const UnavailableScreen = ({ copy, onRetry }: RetryProps) => (
  <Notice title={copy.unavailable} body={copy.unavailableBody} data-portal-unavailable="">
    <button type="button" style={primary} data-btn="solid" data-portal-unavailable-retry="" onClick={onRetry}>
      {copy.retry}
    </button>
  </Notice>
);

export const OfflineScreen = ({ copy, onRetry }: RetryProps) => (
  <Notice title={copy.offline} body={copy.offlineBody} icon="noSignal" data-portal-offline="">
    <button type="button" style={primary} data-btn="solid" data-portal-offline-retry="" onClick={onRetry}>
      {copy.retry}
    </button>
  </Notice>
);

type TroubleProps = RetryProps & {
  /** For patients who may still be signed in. `leave` answers whether they are out. */
  signOut: { label: string; leave: () => Promise<boolean> } | null;
};

/** It says nothing of the address, and asks nobody to sign in again: neither is known. */
export function TroubleScreen({ copy, onRetry, signOut }: TroubleProps) {
  // Nothing sets this back to false, so the text about the failed sign-out stays until the screen
  // is unmounted.
  const [isStillIn, setStillIn] = useState(false);
  // A true answer starts over through `onRetry`, because the patient is out. A false one keeps the
  // screen and both buttons and only swaps the body for `copy.stillIn`, so leaving can be tried
  // again.
  const leave = async () => ((await signOut?.leave()) ? onRetry() : setStillIn(true));
  return (
    <Notice
      title={copy.trouble}
      body={isStillIn ? copy.stillIn : copy.troubleBody}
      data-portal-unavailable=""
    >
      <button type="button" style={primary} data-btn="solid" onClick={onRetry}>
        {copy.retry}
      </button>
      {signOut && (
        <button type="button" style={ghost} data-btn="ghost" onClick={leave}>
          {signOut.label}
        </button>
      )}
    </Notice>
  );
}

/** For pages that don't come from a clinic's address, as in the installed apps: they can't know whose patients ask. */
export const ElsewhereScreen = ({ t, onBack }: { t: PortalTexts; onBack: () => void }) => (
  <Notice title={t.ownClinicSignInTitle} body={t.ownClinicSignInBody} data-portal-elsewhere="">
    <button type="button" style={ghost} data-btn="ghost" onClick={onBack}>
      {t.ppBack}
    </button>
  </Notice>
);
