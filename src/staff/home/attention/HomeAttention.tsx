// What needs attention now: highlighted notes, overdue and missed bookings, urgent alerts.
import { useMemo } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import { useClinicNotes, useNotesOnReturn } from "../../staff-kit/notes/use-clinic-notes.ts";
import { useNotifications } from "../../workspace/staff-context.tsx";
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
  /** The bookings have been read. Before that the panel must not say "All clear". */
  loaded: boolean;
  /** Other days' bookings are on their way. */
  areMoreComing: boolean;
  onOpenProfile: OpenProfile;
};

export function HomeAttention(props: HomeAttentionProps) {
  const { overdue, noShows, reservations, tz, loaded, areMoreComing, onOpenProfile } = props;
  const { notifications, isUnread } = useNotifications();
  const { notes, highlighted, state } = useClinicNotes();
  useNotesOnReturn();
  const items = useMemo(
    () => homeAttentionItems({ notes: highlighted, overdue, noShows, notifications }),
    [highlighted, overdue, noShows, notifications],
  );
  const groups = useMemo(() => groupHomeAttention(items), [items]);

  return (
    <HomeAlertsStrip
      groups={groups}
      totalItems={items.length}
      loaded={loaded || items.length > 0}
      alertTarget={(alert) => alertTarget(alert, { notes, reservations, areMoreComing, tz })}
      isUnread={isUnread || state === "failed"}
      tz={tz}
      onOpenProfile={onOpenProfile}
    />
  );
}
