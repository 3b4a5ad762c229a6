// Says that a visit has its time, and who else has it. Nobody may have been warned before: two desks can press at the same
// moment, and the question who has that time can stay without an answer. The clinic's answer to the booking is sure.
import type { Clash, Reservation } from "../../../data/records/bookings.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import type { ToastAction } from "../../../kit/toasts/toast-store.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { linkToBooking } from "../board/days.ts";

const COPY = {
  en: {
    but: (done: string, others: string) => `${done}, but this time is also taken by ${others}`,
    more: (count: number) => ` and ${count} more`,
  },
  ar: {
    but: (done: string, others: string) => `${done}، لكن هذا الوقت محجوز أيضاً: ${others}`,
    more: (count: number) => ` +${count}`,
  },
};

/** Those who have its time too, apart from the `known` ones. */
export const newClashes = (
  { clashes = [] }: Pick<Reservation, "clashes">,
  known: Reservation[] = [],
): Clash[] => clashes.filter((clash) => !known.some(({ id }) => id === clash.id));

/**
 * `done` says what was saved, such as "Reservation booked". Of those in `known` people have been warned, and have taken their
 * time all the same. `action` is offered where the time is nobody else's.
 */
export function useTellBooked(): (
  done: string,
  booking: Reservation,
  known?: Reservation[],
  action?: ToastAction,
) => void {
  const { lang, isAr, t, showToast } = useStaff();
  const zone = useClinicZone();
  const router = useShellRouter();
  const copy = COPY[lang];
  return (done, booking, known, action) => {
    const [first, ...more] = newClashes(booking, known);
    if (!first) return showToast(done, action);
    const name = inLanguage(first.name, first.nameAr, isAr) || t.rbUnnamed;
    const other = `${name} (${fmtClock(lang, first.slotStart, zone)})`;
    const others = other + (more.length > 0 ? copy.more(more.length) : "");
    const run = () => router.push(linkToBooking(booking, zone, true));
    showToast(copy.but(done, others), { label: t.resReschedule, run });
  };
}
