// What the home screen knows of the clinic's bookings, kept fresh while somebody looks at it. Answers come in any order,
// some of them from this device's copies: an older one never covers a newer one, nor what was done here meanwhile.
import { useCallback, useEffect, useRef, useState } from "react";
import { READ_POLICY } from "../data/offline/read-policy.ts";
import { sampleReadSignals } from "../data/offline/reads/read-signals.ts";
import type { Reservation } from "../data/records/bookings.ts";
import type { StaffMember } from "../data/records/session.ts";
import { onReturn } from "../kit/on-return.ts";
import { useOptimisticList } from "../kit/optimistic-list.ts";
import { useVisibleInterval } from "../kit/use-visible-interval.ts";
import { useRevalidated } from "../workspace/reads/use-revalidated.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { answerOrder } from "./answer-order.ts";
import { homeWindows } from "./home-board.ts";

const RELOAD_MS = 30_000;

const wasMoved = ({ prevSlotStart }: Reservation) => Boolean(prevSlotStart);

export function useHomeBookings() {
  const { db, session, t, showToast } = useStaff();
  const [{ main, tail: later }] = useState(homeWindows);
  const { rows: reservations, list } = useOptimisticList<Reservation>();
  const [tail, setTail] = useState<Reservation[]>([]);
  const [postponedPartial, setPostponedPartial] = useState(false);
  const [staff, setStaff] = useState<StaffMember[]>([]);
  /** Bookings that could not be read yet are unknown, not none. */
  const [isKnown, setKnown] = useState(false);
  const [loaded, setLoaded] = useState(false);
  const [loadError, setLoadError] = useState(false);
  /** Who is late goes by it: it moves on with every load, whatever became of that. */
  const [now, setNow] = useState(Date.now);
  const [finishing, setFinishing] = useState<ReadonlySet<string>>(new Set());
  const [order] = useState(() => answerOrder<"bookings" | "tail" | "staff">());
  /** A finished visit was saved, and the clinic has not been asked since: copies and announcements may be older. */
  const isAhead = useRef(false);

  const keyOf = (window: typeof main) => READ_POLICY.listReservations?.(window);
  const read = useRevalidated(
    (key) => key === keyOf(main) || key === keyOf(later) || key === "getStaff",
    (key, value) => {
      if (key === "getStaff") return setStaff(value as StaffMember[]);
      const bookings = value as Reservation[];
      if (key === keyOf(later)) {
        order.takes("tail");
        setTail(bookings.filter(wasMoved));
        setPostponedPartial(false);
      } else if (!isAhead.current) {
        order.takes("bookings");
        list.setRows(bookings);
        setKnown(true);
        setLoadError(false);
      }
    },
    undefined,
    () => setLoadError(true),
  );

  const load = useCallback(async () => {
    setNow(Date.now());
    const turn = order.ask();
    const signals = sampleReadSignals();
    const readLater = () => read(() => db.listReservations(later));
    try {
      const [bookings, moved, people] = await Promise.all([
        read(() => db.listReservations(main)),
        readLater().catch(readLater).catch(noteMissingTail),
        read(() => db.getStaff()),
      ]);
      const isOlder = isAhead.current && signals().servedFromCache;
      if (!isOlder && order.takes("bookings", turn)) {
        isAhead.current = false;
        list.setRows(bookings);
        setKnown(true);
      }
      if (order.takes("tail", turn)) {
        setTail(moved?.filter(wasMoved) ?? []);
        setPostponedPartial(!moved);
      }
      if (order.takes("staff", turn)) {
        setStaff(people);
        setLoadError(false);
      }
    } catch {
      if (order.isNews("staff", turn)) setLoadError(true);
    }
    setLoaded(true);
  }, [db, main, later, read, list, order]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another session may see other bookings
  useEffect(() => void load(), [load, session]);
  useVisibleInterval(load, RELOAD_MS);
  useEffect(() => onReturn(load), [load]);

  /** Only with a network: the others at the clinic go by it. */
  async function finishVisit({ id }: Reservation): Promise<void> {
    if (!navigator.onLine) return showToast(t.homeFinishOffline);
    setFinishing((ids) => new Set(ids).add(id));
    try {
      await list.change(id, { status: "completed" }, async () => {
        await db.updateReservation(id, { status: "completed" });
        order.takes("bookings");
        isAhead.current = true;
        return {};
      });
      void load(); // so that this device's copy knows it too
    } catch {
      showToast(t.homeFinishFailed);
    }
    setFinishing((ids) => new Set([...ids].filter((other) => other !== id)));
  }

  return {
    ...{ reservations, tail, postponedPartial, staff, isKnown, loaded, loadError, now },
    ...{ reload: load, finishVisit, finishing },
  };
}

function noteMissingTail(error: unknown): null {
  console.error(
    "[HomeVitals] far-reschedule tail read failed twice — «تم التأجيل» falls back to window-only coverage",
    error,
  );
  return null;
}
