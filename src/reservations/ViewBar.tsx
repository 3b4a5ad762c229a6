// Three weeks or a month, and on wide windows the calendar above the day's list or beside it.
import type { CalendarView } from "./use-book.ts";

type ViewBarProps = {
  view: CalendarView;
  onView: (view: CalendarView) => void;
  isSplit: boolean;
  onSplit: (isSplit: boolean) => void;
};

export function ViewBar(_props: ViewBarProps) {
  return null;
}
