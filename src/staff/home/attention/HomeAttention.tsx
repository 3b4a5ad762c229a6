// What needs attention now: highlighted notes, overdue and missed bookings, urgent alerts.
import { useMemo } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { useClinicNotes, useNotesOnReturn } from "../../staff-kit/notes/use-clinic-notes.ts";
import { useNotifications, useStaff } from "../../workspace/staff-context.tsx";
import type { Knowledge } from "../home-board.ts";
import type { OpenProfile } from "../open-profile.ts";
import { alertTarget } from "./alert-target.ts";
import { groupHomeAttention, homeAttentionItems } from "./attention-items.ts";
import { HomeAlertsStrip } from "./HomeAlertsStrip.tsx";

type HomeAttentionProps = {
  overdue: Reservation[];
  noShows: Reservation[];
  /** To find the booking that an alert is about. */
  reservations: Reservation[];
  /** The clinic's time zone. */
  tz: string;
  /** Until the day's bookings are known, the panel must not say "All clear". */
  ofDay: Knowledge;
  /** Reads the bookings again. */
  onRetry: () => void;
  /** Other days' bookings are on their way. */
  areMoreComing: boolean;
  onOpenProfile: OpenProfile;
};

export function HomeAttention(props: HomeAttentionProps) {
  const { overdue, noShows, reservations, tz, ofDay, areMoreComing, onOpenProfile } = props;
  const { refreshNotifications } = useStaff();
  const { notifications, hasFailed } = useNotifications();
  const { notes, highlighted, state, reload } = useClinicNotes();
  useNotesOnReturn();
  const items = useMemo(
    () => homeAttentionItems({ notes: highlighted, overdue, noShows, notifications }),
    [highlighted, overdue, noShows, notifications],
  );
  const groups = useMemo(() => groupHomeAttention(items), [items]);

  const isPartUnread = hasFailed || state === "failed" || ofDay === "unknown";
  const readAgain = () => {
    props.onRetry();
    void reload();
    void refreshNotifications();
  };

  return (
    <HomeAlertsStrip
      groups={groups}
      totalItems={items.length}
      loaded={ofDay === "known" || isPartUnread || items.length > 0}
      alertTarget={(alert) => alertTarget(alert, { notes, reservations, areMoreComing, tz })}
      isUnread={isPartUnread}
      onRetry={readAgain}
      tz={tz}
      onOpenProfile={onOpenProfile}
    />
  );
}
