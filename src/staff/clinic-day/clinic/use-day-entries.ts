// The entries of one day, and how they are removed and added. Each day has its own, whatever is shown when an answer comes.
import { useCallback } from "react";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { ScheduleEntry } from "../../../data/records/rooms.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { withItem } from "../../../data/with-item.ts";
import { changeAnswersTo, keyOfRead, type Read, useClinicRead } from "../../workspace/reads/use-read.ts";
import { useRowChanges } from "../../workspace/reads/use-row-changes.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

type DayAnswer = Awaited<ReturnType<ClinicData["listScheduleEntries"]>>;

export function useDayEntries(day: DayKey) {
  const { db } = useStaff();
  const answer = useClinicRead("listScheduleEntries", day);
  const { change } = answer;
  const changeEntries = useCallback<Read<ScheduleEntry[]>["change"]>(
    (update) => change((saved) => ({ ...saved, entries: update(saved.entries) })),
    [change],
  );
  const read: Read<ScheduleEntry[]> = {
    ...answer,
    value: answer.value?.entries,
    last: answer.last?.entries,
    change: changeEntries,
  };
  const changes = useRowChanges(read, async () => (await db.listScheduleEntries(day)).entries);
  return {
    read,
    entries: changes.rows,
    remove: ({ id }: ScheduleEntry) =>
      changes.change(id, null, () => db.archiveScheduleEntry(id).then(() => ({}))),
    /** Shows an entry that the clinic has saved, also to somebody who looked at another view meanwhile. */
    show: (added: ScheduleEntry) =>
      changeAnswersTo<DayAnswer>(keyOfRead("listScheduleEntries", day), ({ entries, ...rest }) => ({
        ...rest,
        entries: withItem(entries, added).sort((one, other) => one.startsAt.localeCompare(other.startsAt)),
      })),
  };
}
