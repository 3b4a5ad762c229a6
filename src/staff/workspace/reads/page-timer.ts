// What colleagues change all day is read again every half minute while it is on the screen.
import { useEffect } from "react";
import { changesAllDay } from "../../../data/offline/read-policy.ts";
import { ofSession } from "../../../data/requests/of-session.ts";
import { everyWhileVisible } from "../../../kit/use-visible-interval.ts";
import type { AnyRead } from "./use-read.ts";

type RepeatedRead = Pick<AnyRead, "reload"> & { question: string | null; refresh: () => Promise<void> };

const REFRESH_MS = 30_000;

const ownPace = new WeakSet<AnyRead["reload"]>();

/** For what a screen reads again at its own pace: the page's timer leaves it out. */
export function useOwnPace({ reload }: Pick<AnyRead, "reload">): void {
  useEffect(() => void ownPace.add(reload), [reload]);
}

/** `reads`: those on the screen, whenever that is. The returned function stops the timer. */
export const startPageTimer = (reads: ReadonlySet<RepeatedRead>): (() => void) =>
  everyWhileVisible(() => void refreshOnce(reads), REFRESH_MS);

const round = ofSession(() => ({ isUnderWay: false }));

/** On a slow line a round takes longer than the pause. In a second one beside it, an older answer could replace a newer one. */
async function refreshOnce(reads: ReadonlySet<RepeatedRead>): Promise<void> {
  const own = round();
  if (own.isUnderWay) return;
  own.isUnderWay = true;
  await refreshInTurn(reads).finally(() => {
    own.isUnderWay = false;
  });
}

/** One question after the other, so that what somebody opens meanwhile has the line. */
async function refreshInTurn(reads: ReadonlySet<RepeatedRead>): Promise<void> {
  for (const asked of new Set([...reads].map(({ question }) => question))) {
    if (asked === null || !changesAllDay(asked)) continue;
    const due = [...reads].filter(({ question, reload }) => question === asked && !ownPace.has(reload));
    await Promise.all(due.map(({ refresh }) => refresh()));
  }
}
