// Another time for a booking, also one that others have: people are warned first.
import { RESERVATION_NULL_MINUTES } from "../../data/tables/booking-slots.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { OverlapWarning, useOverlaps } from "../OverlapWarning.tsx";
import { MoveForm, type MoveFormProps, startOf } from "./MoveForm.tsx";

const COPY = {
  en: {
    past: "This time has already passed.",
    again: (confirm: string) => `Press “${confirm}” again to move the booking anyway.`,
  },
  ar: {
    past: "مضى هذا الوقت.",
    again: (confirm: string) => `اضغط «${confirm}» مرة أخرى لنقل الموعد رغم التعارض.`,
  },
};

export function MoveOverOthers({ busy, onSubmit, ...form }: MoveFormProps) {
  const { lang, t } = useStaff();
  const { booking, value, zone } = form;
  const slotStart = startOf(value, zone) ?? "";
  const { found, mayBook } = useOverlaps(
    slotStart,
    booking.slotMinutes || RESERVATION_NULL_MINUTES,
    booking.id,
  );
  const asking = useOneWrite();
  const isPast = slotStart !== booking.slotStart && Date.parse(slotStart) < Date.now();
  return (
    <MoveForm
      {...form}
      busy={busy || asking.busy}
      onSubmit={(to) => asking.run(async () => (await mayBook()) && onSubmit(to))}
    >
      {isPast && <p role="status">{COPY[lang].past}</p>}
      <OverlapWarning
        found={found}
        again={COPY[lang].again(t.resApply)}
        data-role="res-edit-overlap-warning"
      />
    </MoveForm>
  );
}
