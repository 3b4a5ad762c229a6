/*
 * Shows an ISO moment as day and time; an older day is forced left-to-right, a recent one follows
 * its text.
 */
import { notifWhen } from "../../data/tables/notif-when.ts";
import { useStaff } from "../staff-context.tsx";

/** "Today · 9:05 AM" */
export function NotificationTime({ iso }: { iso: string }) {
  const { day, isRecent, time } = notifWhen(useStaff().lang, iso);
  return (
    <time dateTime={iso} data-notif-when="">
      <bdi dir={isRecent ? undefined : "ltr"}>{day}</bdi> · <bdi>{time}</bdi>
    </time>
  );
}
