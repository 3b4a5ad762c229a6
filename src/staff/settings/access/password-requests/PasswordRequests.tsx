// Colleagues who have asked for a new password. The owner decides on all but their own request.
import { useRef } from "react";
import type { PasswordRequest } from "../../../../data/records/administration.ts";
import { useLostFocus } from "../../../../kit/use-lost-focus.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import parts from "../../../staff-kit/sections/card-parts.module.css";
import requestList from "../../../staff-kit/sections/requests.module.css";
import {
  type PasswordRequests as Requests,
  usePasswordDecision,
  usePasswordRequests,
} from "../../../workspace/notifications/use-password-requests.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { NotLoaded } from "../../parts/NotLoaded.tsx";
import { SettingsBlock } from "../../parts/SettingsBlock.tsx";
import { useSettingsTexts } from "../../use-settings-texts.ts";
import styles from "./PasswordRequests.module.css";

/**
 * Only the texts that this block has to itself. The rest comes from the workspace and from the
 * settings.
 */
const COPY = {
  en: { title: "Incoming requests", failed: "Could not load the password requests", busy: "…" },
  ar: { title: "طلبات واردة", failed: "تعذّر تحميل طلبات كلمة المرور", busy: "جارٍ…" },
};

/**
 * The list and its state come from the hook, and this component decides which of three things to
 * show: nothing, the error with a retry, or the rows. Rows get change passed down, so that a
 * decision in one of them updates the list they all share.
 */
export function PasswordRequests() {
  const { lang } = useStaff();
  const { pending, requesterOf, failure, retry, change } = usePasswordRequests(true);
  const list = useRef<HTMLUListElement>(null);
  // A decided row disappears together with the button that had the focus. The list has tabIndex -1
  // so that it can take the focus by script without becoming a stop for the Tab key.
  const keepFocus = useLostFocus(list);
  // An error counts only while there is no list. If a later read fails, the rows that are already
  // there stay, and no error is shown.
  const isUnknown = !pending && failure !== undefined;
  // Covers two cases: still loading, where pending is missing, and nothing to decide, where it is
  // empty. A failed first read passes this line and shows its error.
  if (!isUnknown && !pending?.length) return null;
  return (
    <SettingsBlock title={COPY[lang].title}>
      {isUnknown && <NotLoaded text={COPY[lang].failed} onRetry={retry} />}
      {pending && (
        <ul ref={list} className={requestList.list} tabIndex={-1} {...keepFocus}>
          {pending.map((request) => (
            <PasswordRequestRow
              key={request.id}
              request={request}
              requester={requesterOf(request)}
              change={change}
            />
          ))}
        </ul>
      )}
    </SettingsBlock>
  );
}

type PasswordRequestRowProps = Pick<Requests, "change"> & { request: PasswordRequest; requester: string };

/**
 * A component of its own because each request needs its own call of the decision hook, and hooks
 * cannot be called in a loop.
 */
function PasswordRequestRow({ request, requester, change }: PasswordRequestRowProps) {
  const { lang, t } = useStaff();
  const texts = useSettingsTexts();
  // A call of answer returns the props for a button, true for approving and false for rejecting,
  // so the hook and not this markup settles what a click does. For one’s own request a sentence
  // takes the place of both buttons. The busy label appears on the approve button whichever of the
  // two was pressed.
  const { isOwn, busy, answer } = usePasswordDecision(request, change);
  return (
    <li className={requestList.row} data-seat-request-row={request.id}>
      <p className={styles.who}>
        <b {...AUTO_DIR}>{requester || t.pwReqApprovals}</b>
        <span className={styles.asked}>{texts.acReqAsked}</span>
      </p>
      {isOwn ? (
        <p className={styles.mine} data-seat-request-mine="">
          {texts.acReqMine}
        </p>
      ) : (
        <p className={parts.buttons}>
          <button type="button" data-btn="solid" {...answer(true)} data-seat-request-approve="">
            {busy ? COPY[lang].busy : t.pwReqApprove}
          </button>
          <button type="button" data-btn="danger" {...answer(false)} data-seat-request-reject="">
            {t.pwReqReject}
          </button>
        </p>
      )}
    </li>
  );
}
