// The answer to a booking got lost, and the patient has closed the form. When the visit appears, they hear that the clinic
// has it.
import { useEffect, useEffectEvent, useState } from "react";
import type { PortalBookingDraft } from "../../data/api/portal/booking.ts";
import type { Id } from "../../data/records/session.ts";
import { useStore } from "../../kit/store.ts";
import type { HomeDataStore } from "./home-data.ts";

type Awaited = { drafts: PortalBookingDraft[]; known: Id[] };

/** Returns a function that takes what the clinic may have; nothing once it has answered. */
export function useUnclearBooking(home: HomeDataStore, tell: () => void) {
  const [awaited, setAwaited] = useState<Awaited>({ drafts: [], known: [] });
  const upcoming = useStore(home.shown)?.upcoming ?? [];
  const hasAppeared = upcoming.some(
    ({ id, dateKey, time }) =>
      !awaited.known.includes(id) &&
      awaited.drafts.some((draft) => draft.dateKey === dateKey && draft.time === time.padStart(5, "0")),
  );
  const awaitDrafts = (drafts: PortalBookingDraft[]) =>
    setAwaited({ drafts, known: upcoming.map(({ id }) => id) });

  const tellOnce = useEffectEvent(() => {
    awaitDrafts([]);
    tell();
  });
  useEffect(() => {
    if (hasAppeared) tellOnce();
  }, [hasAppeared]);

  return awaitDrafts;
}
