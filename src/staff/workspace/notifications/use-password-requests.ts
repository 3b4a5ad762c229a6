// Requests of colleagues for a new password, which somebody else at the clinic has to approve. They stand among the
// notifications and in the settings.
import { type MouseEvent, useEffect, useMemo } from "react";
import type { PasswordRequest } from "../../../data/records/administration.ts";
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import {
  broadcastPasswordRequestsChanged,
  onPasswordRequestsChanged,
} from "../../../shell/services/password-requests-signal.ts";
import { type Read, useClinicReadWhen } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";
import { useGuardedWrite } from "../use-guarded-write.ts";
import { useStaffNames } from "../use-staff-names.ts";

export type PasswordRequests = ReturnType<typeof usePasswordRequests>;

/** They are read each time they are shown, and again when one was decided elsewhere on this page. */
export function usePasswordRequests(isShown: boolean) {
  const { value, failure, reload, retry, change } = useClinicReadWhen(isShown, "getPasswordRequests");
  useEffect(() => onPasswordRequestsChanged(reload), [reload]);
  /** Undefined until they have been read once. */
  const pending = useMemo(() => value?.filter(({ status }) => status === "pending"), [value]);
  const nameOf = useStaffNames(Boolean(pending?.length));
  const requesterOf = (request: PasswordRequest) => nameOf(request.requesterStaffId, request.requesterLabel);
  return { pending, requesterOf, failure, retry, change };
}

/** `change` is that of the list. */
export function usePasswordDecision(request: PasswordRequest, change: Read<PasswordRequest[]>["change"]) {
  const { db, session, t, refreshNotifications, showToast, showFailure } = useStaff();
  const { busy, save } = useGuardedWrite();
  const { id, requesterKind, requesterStaffId } = request;

  const decide = (approve: boolean) =>
    save(
      async () => {
        const { ok } = await db.decidePasswordRequest(id, approve).catch((error) => {
          if (isRetryable(statusOf(error))) throw error;
          return { ok: false };
        });
        change((requests) => requests.filter((request) => request.id !== id));
        broadcastPasswordRequestsChanged();
        // The server has removed the notification about this request.
        void refreshNotifications();
        if (ok) showToast(approve ? t.acReqApproved : t.acReqRejected);
        else showFailure(t.pwReqNoLongerActionable);
      },
      () => t.acReqFailed,
    );

  /** What makes a button give this answer. */
  const answer = (approve: boolean) => ({
    // `disabled` would take the focus away.
    "aria-disabled": busy,
    onClick: (event: MouseEvent) => void (isSecondPress(event) || decide(approve)),
  });

  /** Nobody decides their own. */
  const isOwn = requesterKind === "staff" && requesterStaffId === session.clinician.id;
  return { isOwn, busy, answer };
}
