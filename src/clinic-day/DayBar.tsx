// The day that a view of the clinic's day shows, and the ways to another one.
import type { DayKey } from "../data/records/session.ts";

type DayBarProps = {
  day: DayKey;
  onDay: (day: DayKey) => void;
  /** Of the clinic. "Today" is offered while another day is shown. */
  zone: string;
  /** Begins the attributes of its elements: "data-ops-day". */
  mark: `data-${string}`;
};

export function DayBar(_props: DayBarProps) {
  return null;
}
