// A patient's access to their app: staff issue it, hand over the username, renew the sign-in and suspend it. Patients sign
// in with their username and the phone number in their file, so there is no password to show.

import { type ReactNode, useState } from "react";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import type { PortalUser } from "../../../../data/records/portal.ts";
import type { Id } from "../../../../data/records/session.ts";
import { publicOrigin } from "../../../../data/requests/addresses.ts";
import { phoneKey } from "../../../../data/tables/phones.ts";
import { copyText } from "../../../../kit/copy-text.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { PressTwice } from "../../../../kit/PressTwice.tsx";
import { SkeletonLines } from "../../../../kit/skeletons/Skeletons.tsx";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { useShellRouter } from "../../../../shell/routes/router.ts";
import { changeAnswersTo, keyOfRead, useClinicRead } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { wordsOfRefusal } from "../../../workspace/words-of-refusal.ts";
import { useChart } from "../chart-context.tsx";
import styles from "./PortalAccessCard.module.css";

/**
 * Texts that belong to this card alone; the shared ones come from `t`. `COPY[lang]` is read
 * without a fallback, so a key added to one language has to be added to the other as well.
 */
const COPY = {
  en: {
    issued: "Portal access issued",
    notIssued: "Could not issue access",
    refreshing: "…",
    suspend: "Suspend access",
    suspendNow: "Yes, sign them out",
    isSuspended: "The patient is signed out and can’t sign in any more",
    notSuspended: "Could not suspend access",
    suspended: "Suspended",
    suspendedHint: "The patient can’t sign in now. “Refresh sign-in” lets them in again.",
    twoNumbers:
      "When a backup was restored, this patient had two different phone numbers. Check the one in their file. Then “Refresh sign-in” lets them in again.",
    noPhone: "The patient can’t sign in yet: their file has no phone number.",
    noAddress: "Patients can’t sign in yet: your clinic has no web address of its own.",
    openChat: "Open chat",
    onlyHere:
      "This patient’s file is on this device only so far. Access can be issued once it has reached the clinic.",
  },
  ar: {
    issued: "تم إنشاء حساب المريض في التطبيق",
    notIssued: "تعذّر إنشاء الوصول",
    refreshing: "جارٍ…",
    suspend: "إيقاف الدخول",
    suspendNow: "نعم، أوقف الدخول",
    isSuspended: "خرج المريض من التطبيق ولم يعد يستطيع الدخول",
    notSuspended: "تعذّر إيقاف الدخول",
    suspended: "موقوف",
    suspendedHint: "لا يستطيع المريض الدخول الآن. اضغط «تجديد الدخول» ليتمكّن من الدخول من جديد.",
    twoNumbers:
      "عند استعادة نسخة احتياطية ظهر لهذا المريض رقما هاتف مختلفان. تأكّد من صحة الرقم الموجود في ملفه، ثم اضغط «تجديد الدخول» ليتمكّن من الدخول من جديد.",
    noPhone: "لا يستطيع المريض الدخول بعد، لأن ملفه بلا رقم هاتف.",
    noAddress: "لا يستطيع المرضى الدخول بعد، لأن عيادتك بلا عنوان خاص بها على الإنترنت.",
    openChat: "فتح المحادثة",
    onlyHere: "ملف هذا المريض محفوظ على هذا الجهاز فقط حتى الآن. يمكن إنشاء حسابه في التطبيق بعد مزامنته.",
  },
};

/**
 * The check for a pending id stands outside `Access` and `Questions`, so that neither is mounted,
 * and neither starts a clinic read, for a patient whom the clinic doesn't know yet. Hooks can't be
 * skipped inside those components, which is why the choice is made here.
 */
export function PortalAccessCard({ patientId }: { patientId: Id }) {
  const { lang } = useStaff();
  return (
    <div className={styles.card} data-portal-access="">
      {isPendingId(patientId) ? (
        <p>{COPY[lang].onlyHere}</p>
      ) : (
        <>
          <Access patientId={patientId} />
          <Questions patientId={patientId} />
        </>
      )}
    </div>
  );
}

/**
 * What is drawn follows from `access.value`: an account gives its details with the buttons for
 * renewing and suspending, `null` means that the clinic answered and there is no account, and
 * `undefined` means that no answer is there, either because it is loading or because the read
 * failed. `null` and `undefined` must stay apart, or a failed read would offer to issue access.
 */
function Access({ patientId }: { patientId: Id }) {
  const { t, lang, db, session, showToast } = useStaff();
  const copy = COPY[lang];
  const access = useClinicRead("getPortalUser", patientId);
  // One `busy` covers issuing, renewing and suspending, so the buttons for all three wait while
  // one of them runs.
  const { busy, save } = useGuardedWrite();
  // Keeps the whole account and not just the username, because the panel compares its `patientId`
  // with the one shown. A username that was issued for one patient so doesn't appear when the card
  // is given another.
  const [handedOver, setHandedOver] = useState<PortalUser | null>(null);
  // Whether the first of the two presses on "Suspend" has been made. It is held here because `ask`
  // has to take it back once a request has ended.
  const [isSuspending, setSuspending] = useState(false);
  // Gets the focus when the pressed button disappears: the one that issues the access, or "Done".
  const heading = useFocusBack<HTMLHeadingElement>(access.value === null);

  /** The answer shows everywhere on the chart. When none came, the account may have changed all the same. */
  async function ask(request: () => Promise<PortalUser | undefined>, done: string, failed: string) {
    // `save` gets the work and a function that turns an error into words. Words of a known refusal
    // go before the general `failed` text. The result only says whether the work went through.
    const isSaved = await save(
      async () => {
        // `renew` and `suspend` can come back without an account. Throwing then sends that case
        // the same way as a failed request, so no success is told and the account is read again.
        const user = await request();
        if (!user) throw new Error("no account");
        // Puts the account under the key that `useClinicRead` above reads from, so the card
        // changes from "no access" to the account, or from active to suspended, without another
        // request.
        changeAnswersTo<PortalUser | null>(keyOfRead("getPortalUser", patientId), () => user);
        // Whoever may sign in now needs their username.
        setHandedOver(user.status === "active" ? user : null);
        showToast(done);
      },
      (error) => wordsOfRefusal(error, lang) ?? failed,
    );
    // Runs after success and failure alike: a failed suspension goes back to its first press, and
    // a renewed account doesn't start with the question already open.
    setSuspending(false);
    if (!isSaved) void access.reload();
  }
  // The `?.` turns a missing answer into `undefined`, which `ask` treats as a failure.
  const renew = async () => (await db.resetPortalPassword(patientId))?.user;
  const issue = async () => (await db.issuePortalCredentials(patientId)).user;
  // `ask` expects `undefined` for a missing account, so a `null` is changed into that.
  const suspend = async () => (await db.setPortalUserStatus(patientId, "suspended")) ?? undefined;

  return (
    <section>
      <h3 ref={heading} tabIndex={-1}>
        {t.portalAccess}
      </h3>
      {access.value ? (
        <Account user={access.value}>
          <button
            type="button"
            className={styles.button}
            disabled={busy}
            data-portal-refresh=""
            onClick={() => ask(renew, t.pcRefreshed, t.pcRefreshFailed)}
          >
            <Icon name="renew" />
            {busy ? copy.refreshing : t.pcRefreshSignIn}
          </button>
          {access.value.status === "active" && (
            <PressTwice
              className={styles.button}
              busy={busy}
              isArmed={isSuspending}
              onArm={() => setSuspending(true)}
              onConfirm={() => void ask(suspend, copy.isSuspended, copy.notSuspended)}
              question={copy.suspendNow}
              data-portal-suspend=""
            >
              {copy.suspend}
            </PressTwice>
          )}
        </Account>
      ) : access.value === null ? (
        <div className={styles.none}>
          <b>{t.noAccessYet}</b>
          <p>{session.portalUrl === null ? copy.noAddress : t.noAccessLede}</p>
          <button
            type="button"
            data-btn="solid"
            disabled={busy}
            data-portal-issue=""
            onClick={() => ask(issue, copy.issued, copy.notIssued)}
          >
            <Icon name="plus" />
            {t.issueAccess}
          </button>
        </div>
      ) : access.isLoading ? (
        <SkeletonLines />
      ) : (
        <div className={styles.failed} role="alert" data-portal-load-failed="">
          {t.pcLoadFailed}
          <button type="button" className={styles.button} data-portal-retry="" onClick={access.retry}>
            {t.pcRetry}
          </button>
        </div>
      )}
      {handedOver?.patientId === patientId && (
        <div className={styles.handover}>
          <b>{t.tempTitle}</b>
          <button
            type="button"
            className={styles.button}
            onClick={() => {
              // This removes the button that was just pressed. The hook behind `heading` is told
              // only about the account appearing or disappearing, so the focus has to be moved by
              // hand here.
              setHandedOver(null);
              heading.current?.focus();
            }}
          >
            {t.tempDone} <Icon name="cross" />
          </button>
          <output dir="ltr" data-testid="issued-username">
            {handedOver.username}
          </output>
          <p>{t.tempHint}</p>
        </div>
      )}
    </section>
  );
}

/**
 * Shows the username, the status with whatever keeps the patient from signing in, and the link.
 * The buttons come in as `children`, so that the requests and their `busy` stay in `Access`.
 */
function Account({
  user: { username, status, isNumberUnsure },
  children,
}: {
  /**
   * Only three of its fields are used; the phone number comes from the chart's file instead.
   */
  user: PortalUser;
  children: ReactNode;
}) {
  const { t, lang, session, showToast } = useStaff();
  const copy = COPY[lang];
  const { patient } = useChart().file;
  // Any status other than "active" is shown as suspended.
  const isActive = status === "active";
  // While the file isn't loaded, `patient` is missing and this is true, so nobody is warned about
  // a missing number before it is known. Once it is loaded, a number that gives no key counts as
  // none.
  const hasPhone = !patient || phoneKey(patient.mobilePhone) !== null;
  const whySuspended = isNumberUnsure ? copy.twoNumbers : copy.suspendedHint;
  // The default applies only when `portalUrl` is `undefined`. A `null` passes through unchanged
  // and means that the clinic has no address, so the two must not be merged with `??`.
  const { portalUrl = publicOrigin() } = session;
  // An active account with a phone number gives `false`, one without gives the `noPhone` text, and
  // an account that isn't active gives the reason for its suspension.
  const ofPatient = isActive ? !hasPhone && copy.noPhone : whySuspended;
  // The missing address goes first, because without it no patient can sign in, whatever this
  // account's state. When nothing is in the way this is `false`, and the ready tag is shown.
  const obstacle = portalUrl === null ? copy.noAddress : ofPatient;
  // Without an address this would read "null/portal/login". The link and the button that copies it
  // are therefore drawn only when `portalUrl` isn't `null`.
  const link = `${portalUrl}/portal/login`;

  async function copyLink() {
    // The link and the username go on separate lines, ready to be pasted into a message to the
    // patient.
    const isCopied = await copyText(`${link}\n${t.portalUserLbl}: ${username}`);
    // If copying fails, the toast shows the link itself, so that it can still be read off or
    // copied by hand.
    showToast(isCopied ? t.pcCopied : link);
  }

  return (
    <dl className={styles.account}>
      <div>
        <dt>{t.portalUserLbl}</dt>
        <dd dir="ltr" className={styles.code}>
          {username}
        </dd>
      </div>
      <div>
        <dt>{t.portalStatusLbl}</dt>
        <dd data-portal-status={status}>
          <b className={styles.status}>{isActive ? t.statusActive : copy.suspended}</b>
          {obstacle ? <p>{obstacle}</p> : <span className={styles.ready}>{t.readyTag}</span>}
        </dd>
        {children}
      </div>
      {portalUrl !== null && (
        <div data-portal-entry="">
          <dt>{t.pcPortalLink}</dt>
          <dd dir="ltr" className={styles.link}>
            {link}
          </dd>
          <button type="button" className={styles.button} onClick={() => void copyLink()}>
            {t.pcCopy}
          </button>
        </div>
      )}
    </dl>
  );
}

/** How many of the patient's questions wait for an answer. They are read and answered in the chat. */
function Questions({ patientId }: { patientId: Id }) {
  const { t, lang } = useStaff();
  const { push } = useShellRouter();
  // Zero and a missing count both draw no badge. The retry button needs a failure and no value at
  // all, so a count that was read earlier stays on screen when a later read fails. The chat button
  // doesn't depend on the count.
  const open = useClinicRead("getOpenQueryCount", patientId);
  return (
    <section className={styles.questions}>
      <h3>{t.queriesTitle}</h3>
      {open.value ? <span className={styles.open}>{t.openLabel(open.value)}</span> : null}
      {open.value === undefined && open.failure !== undefined && (
        <button type="button" className={styles.retry} onClick={open.retry}>
          {t.staffLoadFailed}
        </button>
      )}
      <button
        type="button"
        className={styles.button}
        data-open-chat=""
        onClick={() => push(`/app/chats?patient=${encodeURIComponent(patientId)}`)}
      >
        <Icon name="speech" />
        {COPY[lang].openChat}
      </button>
    </section>
  );
}
