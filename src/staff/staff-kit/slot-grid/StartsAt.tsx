// What is about to be booked, in words.
import type { Iso } from "../../../data/records/session.ts";
import { fmtClock, fmtDMY, relLabel } from "../../../data/tables/dates.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";

export function StartsAt({ start, ...marks }: Marks & { start: Iso }) {
  const { lang } = useStaff();
  // `start` is an instant, so day and hour depend on the zone: 06:00 UTC is 09:00 in Baghdad. All
  // three parts need the same one, or they could name different days.
  const zone = useClinicZone();
  return (
    <p style={{ fontWeight: 600 }} {...marks}>
      {joinParts([relLabel(lang, start, zone), fmtDMY(start, zone), fmtClock(lang, start, zone)])}
    </p>
  );
}
