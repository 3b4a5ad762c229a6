/*
 * Lists the password requests that wait for a decision, with buttons to approve or reject them.
 * The drawer reads the list and passes it in; each row gives its request and the shared `change`
 * to `usePasswordDecision`, which tells whether the request is one's own and supplies the buttons'
 * props. A list that hasn't been read shows a dash, and only an empty one shows the text for none.
 */
import type { PasswordRequest } from "../../../data/records/administration.ts";
import { timeAgo } from "../../../data/tables/time-ago.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../staff-context.tsx";
import { DrawerSection } from "./DrawerSection.tsx";
import styles from "./PasswordApprovals.module.css";
import { type PasswordRequests, usePasswordDecision } from "./use-password-requests.ts";

export function PasswordApprovals({ requests }: { requests: PasswordRequests }) {
  const { t } = useStaff();
  const { pending, requesterOf, change } = requests;
  return (
    <DrawerSection
      title={t.pwReqApprovals}
      testId="pw-approvals"
      // Not read yet: there may be some.
      emptyText={pending ? t.pwReqNoneMsg : "—"}
    >
      {pending?.map((request) => (
        <Approval key={request.id} request={request} requester={requesterOf(request)} change={change} />
      ))}
    </DrawerSection>
  );
}

type ApprovalProps = Pick<PasswordRequests, "change"> & { request: PasswordRequest; requester: string };

/**
 * One's own request gets a hint in place of the buttons. The age is worked out while rendering, so
 * it moves on only when the row renders again.
 */
function Approval({ request, requester, change }: ApprovalProps) {
  const { lang, t } = useStaff();
  const { createdAt } = request;
  const { isOwn, answer } = usePasswordDecision(request, change);
  return (
    <li className={styles.row} data-testid="pw-approval-row">
      <p className={styles.who}>
        <b {...AUTO_DIR}>{requester || "—"}</b>
        <time dateTime={createdAt}>{timeAgo(createdAt, Date.now(), lang)}</time>
      </p>
      {isOwn ? (
        <p className={styles.own}>{t.pwReqAskColleague}</p>
      ) : (
        <p className={styles.answers}>
          <button type="button" data-btn="solid" {...answer(true)}>
            {t.pwReqApprove}
          </button>
          <button type="button" data-btn="danger" {...answer(false)}>
            {t.pwReqReject}
          </button>
        </p>
      )}
    </li>
  );
}
