// Requests of colleagues for a new password, which somebody else at the clinic has to approve.
import { useCallback, useEffect, useState } from "react";
import type { PasswordRequest } from "../../data/records/administration.ts";
import { useNewestAnswer } from "../../kit/newest-answer.ts";
import { broadcastPasswordRequestsChanged } from "../../shell/services/password-requests-signal.ts";
import { useStaff } from "../staff-context.tsx";
import { useGuardedWrite } from "../use-guarded-write.ts";

export type PasswordRequests = ReturnType<typeof usePasswordRequests>;

/** They are read again each time the drawer opens. */
export function usePasswordRequests(isOpen: boolean) {
  const { db, t, refreshNotifications, showToast, showFailure } = useStaff();
  /** Null until they have been read once. */
  const [loaded, setLoaded] = useState<{ pending: PasswordRequest[]; at: number } | null>(null);
  const askForNewest = useNewestAnswer();
  const { busy, save } = useGuardedWrite();

  /** If this fails, the last answer stays. */
  const load = useCallback(async () => {
    const answer = await askForNewest("", db.getPasswordRequests).catch(() => null);
    if (!answer) return;
    setLoaded({ pending: answer.value.filter(({ status }) => status === "pending"), at: Date.now() });
  }, [db, askForNewest]);

  useEffect(() => {
    if (isOpen) void load();
  }, [isOpen, load]);

  const decide = (id: string, approve: boolean) =>
    save(
      async () => {
        const { ok } = await db.decidePasswordRequest(id, approve);
        await load();
        broadcastPasswordRequestsChanged();
        // The server has removed the notification about this request.
        void refreshNotifications();
        if (ok === true) showToast(approve ? t.acReqApproved : t.acReqRejected);
        else showFailure(t.pwReqNoLongerActionable);
      },
      () => t.acReqFailed,
    );

  return { loaded, busy, decide };
}
