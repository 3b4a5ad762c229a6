// What is said under a day's bookings. A day is only empty when that is known: never while it is being read, and not
// when it couldn't be.
import type { ReactNode } from "react";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { type AnyRead, verdictOf } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

type DayReadStateProps = {
  /** Of the day. */
  read: AnyRead;
  /** Of the day's bookings. */
  count: number;
  emptyText: ReactNode;
};

export function DayReadState({ read, count, emptyText }: DayReadStateProps) {
  const { isAr, t } = useStaff();
  const verdict = verdictOf(read, count);
  const hasRows = count > 0;
  return (
    <div data-res-day-empty={hasRows ? "rows" : verdict.kind}>
      <ListReadState
        compact
        scope="reservations-day"
        verdict={verdict}
        isAr={isAr}
        onRetry={read.retry}
        // The bookings of a day that the month before showed too are all here.
        loadingText={hasRows ? undefined : t.skLoading}
        emptyText={emptyText}
      />
    </div>
  );
}
