// Whoever sees a colleague's message needs its alert no more, on any of their devices.
import { useEffect, useRef } from "react";
import { isToOneColleague } from "../../data/records/alerts.ts";
import type { CommsMessage } from "../../data/records/messages.ts";
import type { Id } from "../../data/records/session.ts";
import { onReturn } from "../../kit/on-return.ts";
import { appIsAway } from "../../shell/notify/seen-alerts.ts";
import { useNotifications, useStaff } from "../workspace/staff-context.tsx";

/** `colleagueId`: whose conversation is on the screen, if any. */
export function useAlertsRead(colleagueId: Id | "", messages: CommsMessage[]): void {
  const { db, patchNotifications } = useStaff();
  const { notifications } = useNotifications();
  /** One that the clinic refuses to mark is not tried again and again. */
  const marked = useRef(new Set<Id>());
  useEffect(() => {
    const markRead = () => {
      if (appIsAway()) return;
      for (const alert of notifications) {
        const { id, ref, toStaffId, readAt } = alert;
        if (!isToOneColleague(alert) || toStaffId !== colleagueId || readAt || marked.current.has(id))
          continue;
        // Its message may still be on its way.
        if (!messages.some((message) => message.id === ref)) continue;
        marked.current.add(id);
        patchNotifications([id], { readAt: new Date().toISOString() }, db.markNotificationRead(id));
      }
    };
    markRead();
    return onReturn(markRead);
  }, [colleagueId, messages, notifications, db, patchNotifications]);
}
