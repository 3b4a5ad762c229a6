// Jobs are prepared when the platform is asked about them. An answer may get lost or come before the files are there, so it
// is asked again after growing pauses, about one job at a time, as long as the screen is open.
import { useEffect, useRef, useState } from "react";
import type { Id } from "../../../data/records/session.ts";

const FIRST_PAUSE_MS = 1_700;
const LONGEST_PAUSE_MS = 60_000;

/** `ask` must not fail. */
export function useWaitingJobs(waiting: Id[], ask: (id: Id) => Promise<void>): void {
  const jobs = waiting.join(" ");
  const [asked, setAsked] = useState({ jobs, times: 0 });
  const times = asked.jobs === jobs ? asked.times : 0;
  const latest = useRef(ask);
  latest.current = ask;
  /** The last question. The next one waits for its answer, also when there are other jobs by then. */
  const running = useRef<Promise<void>>(undefined);

  useEffect(() => {
    if (!jobs) return;
    const ids = jobs.split(" ");
    const round = Math.floor(times / ids.length);
    let isOver = false;
    const timer = setTimeout(
      async () => {
        await running.current;
        if (isOver) return;
        running.current = latest.current(ids[times % ids.length] as Id);
        await running.current;
        if (!isOver) setAsked({ jobs, times: times + 1 });
      },
      Math.min(FIRST_PAUSE_MS * 2 ** round, LONGEST_PAUSE_MS),
    );
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [jobs, times]);
}
