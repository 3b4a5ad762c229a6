// How long a page's own thread works, which holds up its next frame. It is counted in processor time, because the clock also
// counts what else the machine does.
import type { Browser, Page } from "playwright";

/** In ms. People feel a delay that is longer. */
export const FELT = 50;
/** So much slower than this machine is the device that the aims are for. */
export const TIMES_SLOWER = 4;

type TraceEvent = {
  name: string;
  pid: number;
  tid: number;
  /** In microseconds: when it began, how long it took, and how much of that the processor worked. */
  ts: number;
  dur?: number;
  tdur?: number;
  args: { name?: string; data?: { type?: string } };
};

/** What the page's thread did meanwhile. */
export async function workOf(browser: Browser, page: Page, act: () => Promise<void>): Promise<TraceEvent[]> {
  await browser.startTracing(page, {
    categories: ["-*", "devtools.timeline", "disabled-by-default-devtools.timeline"],
  });
  await act();
  const { traceEvents } = JSON.parse(`${await browser.stopTracing()}`) as { traceEvents: TraceEvent[] };
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid} ${tid}`;
  const pages = new Set(traceEvents.filter(({ args }) => args.name === "CrRendererMain").map(threadOf));
  const work = traceEvents.filter((event) => pages.has(threadOf(event)));
  if (!work.some(isTask)) throw new Error("the browser has reported no work of the page");
  return work;
}

const isTask = ({ name }: TraceEvent) => name === "RunTask";

/** In ms. No frame comes before a task is done. */
export const longestTask = (work: TraceEvent[]): number =>
  Math.max(...work.filter(isTask).map(({ tdur = 0 }) => tdur)) / 1000;

/** In ms, from a click until the page has drawn what it changed. The longest of all clicks. */
export function longestClick(work: TraceEvent[]): number {
  const tasks = work.filter(isTask);
  const frames = work.filter(({ name }) => name === "Commit");
  const clicks = work.filter(({ name, args }) => name === "EventDispatch" && args.data?.type === "click");
  const times = clicks.map((click) => {
    const drawn = Math.min(...frames.map(({ ts }) => ts).filter((ts) => ts > click.ts));
    const until = tasks.filter(({ ts, dur = 0 }) => ts + dur > click.ts && ts < drawn);
    return until.reduce((sum, { tdur = 0 }) => sum + tdur, 0) / 1000;
  });
  return Math.max(...times);
}
