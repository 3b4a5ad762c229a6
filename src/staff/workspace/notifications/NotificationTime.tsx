/*
 * Shows the day and the time of an ISO string in the staff member's language, and keeps the raw
 * value in `dateTime`.
 */
import { notifWhen } from "../../../data/tables/notif-when.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { useStaff } from "../staff-context.tsx";

/** "Today · 9:05 AM" */
export function NotificationTime({ iso }: { iso: string }) {
  const { day, time } = notifWhen(useStaff().lang, iso);
  return (
    <time dateTime={iso} data-notif-when="">
      {joinParts([day, time])}
    </time>
  );
}
