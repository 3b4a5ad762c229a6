// What wants somebody's attention now: highlighted notes, late and missed bookings, urgent alerts.
import { useEffect, useMemo, useRef } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import { useNotifications } from "../../workspace/staff-context.tsx";
import type { OpenProfile } from "../open-profile.ts";
import { alertTarget } from "./alert-target.ts";
import { groupHomeAttention, homeAttentionItems } from "./attention-items.ts";
import { HomeAlertsStrip } from "./HomeAlertsStrip.tsx";
import { useClinicNotes } from "./use-clinic-notes.ts";

type HomeAttentionProps = {
  overdue: Reservation[];
  noShows: Reservation[];
  /** Among them an alert finds the booking that it is about. */
  reservations: Reservation[];
  /** The clinic's time zone. */
  tz: string;
  /** The bookings are known: without them nobody can say that all is clear. */
  loaded: boolean;
  onOpenProfile: OpenProfile;
};

export function HomeAttention(props: HomeAttentionProps) {
  const { overdue, noShows, reservations, tz, loaded, onOpenProfile } = props;
  const { notifications } = useNotifications();
  const { notes, highlighted, state, reload } = useClinicNotes();
  const items = useMemo(
    () => homeAttentionItems({ notes: highlighted, overdue, noShows, notifications }),
    [highlighted, overdue, noShows, notifications],
  );
  const groups = useMemo(() => groupHomeAttention(items), [items]);

  // The notes are read once for all screens; whoever comes back to this one sees what colleagues have changed since.
  const isBack = useRef(state === "loaded");
  useEffect(() => {
    if (isBack.current) void reload();
  }, [reload]);

  return (
    <HomeAlertsStrip
      groups={groups}
      totalItems={items.length}
      loaded={loaded || items.length > 0}
      alertTarget={(alert) => alertTarget(alert, { notes, reservations, tz })}
      tz={tz}
      onOpenProfile={onOpenProfile}
    />
  );
}
