// Another time for a booking, also one that others have: people are warned first.
import { useState } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import type { Iso } from "../../data/records/session.ts";
import { RESERVATION_NULL_MINUTES } from "../../data/tables/booking-slots.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { findConflicts } from "../booking-sheet/find-conflicts.ts";
import { OverlapWarning } from "../OverlapWarning.tsx";
import { MoveForm, type MoveFormProps, startOf } from "./MoveForm.tsx";

const COPY = {
  en: {
    past: "This time has already passed.",
    again: (confirm: string) => `Press “${confirm}” again to move the booking anyway.`,
  },
  ar: {
    past: "مضى هذا الوقت.",
    again: (confirm: string) => `اضغط «${confirm}» مرة أخرى لتغيير الموعد رغم التعارض.`,
  },
};

export function MoveOverOthers({ busy, onSubmit, ...form }: MoveFormProps) {
  const { db, lang, t } = useStaff();
  const { booking, value, zone } = form;
  const [warned, warn] = useState<{ of: Iso; others: Reservation[] } | null>(null);
  const asking = useOneWrite();
  const start = startOf(value, zone);
  /** A warning counts only for the time that it was about. */
  const others = warned?.of === start ? warned.others : [];
  const isPast = start !== null && start !== booking.slotStart && Date.parse(start) < Date.now();

  const move = (to: Iso) =>
    asking.run(async () => {
      if (others.length === 0) {
        const found = await findConflicts(db, {
          start: to,
          minutes: booking.slotMinutes || RESERVATION_NULL_MINUTES,
          clinicianId: booking.assignedClinicianId,
          picked: null,
          replaces: booking.id,
        });
        if (found.length > 0) return warn({ of: to, others: found });
      }
      onSubmit(to);
    });

  return (
    <MoveForm {...form} busy={busy || asking.busy} onSubmit={move}>
      {isPast && <p role="status">{COPY[lang].past}</p>}
      <OverlapWarning
        others={others}
        zone={zone}
        again={COPY[lang].again(t.resApply)}
        data-role="res-edit-overlap-warning"
      />
    </MoveForm>
  );
}
