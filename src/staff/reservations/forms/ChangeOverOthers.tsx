// Another time or another dentist for a booking, also when others are booked there then: people are warned first.
import { useState } from "react";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id, Iso } from "../../../data/records/session.ts";
import { RESERVATION_NULL_MINUTES } from "../../../data/tables/booking-slots.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { findConflicts } from "../../staff-kit/slot-grid/find-conflicts.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { OverlapWarning } from "../OverlapWarning.tsx";
import { MoveForm, type MoveFormProps, startOf } from "./MoveForm.tsx";
import { ReferForm, type ReferFormProps } from "./ReferForm.tsx";

const COPY = {
  en: {
    moveAgain: (confirm: string) => `Press “${confirm}” again to move the booking anyway.`,
    referAgain: (confirm: string) => `Press “${confirm}” again to refer the booking anyway.`,
  },
  ar: {
    moveAgain: (confirm: string) => `اضغط «${confirm}» مرة أخرى لتغيير الموعد رغم التعارض.`,
    referAgain: (confirm: string) => `اضغط «${confirm}» مرة أخرى لتغيير الطبيب رغم التعارض.`,
  },
};

export function MoveOverOthers({ busy, onSubmit, ...form }: MoveFormProps) {
  const { lang } = useStaff();
  const { booking, value, zone } = form;
  const { warning, isAsking, warnFirst } = useWarning(
    booking,
    { start: startOf(value, zone), clinicianId: booking.assignedClinicianId },
    COPY[lang].moveAgain,
  );
  return (
    <MoveForm {...form} busy={busy || isAsking} onSubmit={(to) => warnFirst((known) => onSubmit(to, known))}>
      {warning}
    </MoveForm>
  );
}

export function ReferOverOthers({ busy, onSubmit, ...form }: ReferFormProps) {
  const { lang } = useStaff();
  const { booking, value } = form;
  const { warning, isAsking, warnFirst } = useWarning(
    booking,
    { start: booking.slotStart, clinicianId: value.assignedClinicianId },
    COPY[lang].referAgain,
  );
  // Whoever is free takes it then, and a booking that is over takes nobody's time.
  const needsNoTime = value.shared || booking.status === "completed" || booking.status === "no_show";
  return (
    <ReferForm
      {...form}
      busy={busy || isAsking}
      onSubmit={(to) => (needsNoTime ? onSubmit(to) : warnFirst((known) => onSubmit(to, known)))}
    >
      {warning}
    </ReferForm>
  );
}

/** The first press warns if others are booked then, and the second one saves all the same. */
function useWarning(
  booking: Reservation,
  { start, clinicianId }: { start: Iso | null; clinicianId: Id | null },
  again: (confirm: string) => string,
) {
  const { db, t } = useStaff();
  const { zone } = useBoard();
  const [warned, warn] = useState<{ of: string; others: Reservation[] } | null>(null);
  const asking = useOneWrite();
  /** A warning counts only for what it was about. */
  const wanted = `${start} ${clinicianId}`;
  const others = warned?.of === wanted ? warned.others : [];

  const warnFirst = (save: (known: Reservation[]) => void) =>
    asking.run(async () => {
      if (start && others.length === 0) {
        const minutes = booking.slotMinutes || RESERVATION_NULL_MINUTES;
        const found = await findConflicts(db, { start, minutes, clinicianId, excluded: booking.id });
        if (found.length > 0) return warn({ of: wanted, others: found });
      }
      save(others);
    });
  const warning = (
    <OverlapWarning
      others={others}
      zone={zone}
      again={again(t.resApply)}
      data-role="res-edit-overlap-warning"
    />
  );
  return { warning, isAsking: asking.busy, warnFirst };
}
