// Reads the activity log page by page. Only what answers the present filters is shown. When it is read again, that is all
// pages that somebody has opened: what was recorded meanwhile has moved the entries on.
import { useRef, useState } from "react";
import { ACTIVITY_PAGE_SIZE, type ActivityFilters } from "../../../data/api/clinic/administration.ts";
import type { ActivityEntry } from "../../../data/records/administration.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { ACTION_WORDS } from "../../../data/tables/activity-words.ts";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

export const NO_FILTERS: ActivityFilters = { from: "", to: "", actor: "", section: "", action: "" };

type Page = ActivityEntry[];

/** The pages that were opened since the first ones were read. They count only as long as those are shown. */
type Later = { first: Page[] | undefined; pages: Page[]; isLoading?: boolean; failure?: unknown };

const hasNext = (pages: Page[]) => pages.at(-1)?.length === ACTIVITY_PAGE_SIZE;

export function useActivityLog(filters: ActivityFilters) {
  const { db } = useStaff();
  const [round, setRound] = useState(0);
  const [kept, setLater] = useState<Later | null>(null);
  const [actions, setActions] = useState(Object.keys(ACTION_WORDS));

  async function readPage(offset: number): Promise<Page> {
    const { rows } = await db.getActivity(filters, offset);
    if (!Array.isArray(rows)) throw new Error("The answer has no entries");
    return rows;
  }
  /** How many pages somebody has opened. They may open the next one while these are being read again. */
  const opened = useRef(1);
  async function readOpened(): Promise<Page[]> {
    const pages = [await readPage(0)];
    while (pages.length < opened.current && hasNext(pages)) {
      pages.push(await readPage(pages.flat().length));
    }
    return pages;
  }
  const read = useRead(JSON.stringify(["activity", filters, round]), readOpened);
  const first = read.value;
  const later: Later = kept?.first === first && kept ? kept : { first, pages: [] };
  const pages = first ? [...first, ...later.pages] : [];
  if (!first) opened.current = 1;
  const received = pages.flat();
  // Whatever is recorded meanwhile moves the entries on, so that some come again with the next page.
  const entries = [...new Map(received.map((entry) => [entry.id, entry])).values()];

  // An undo has a code of its own, and an archive from elsewhere may bring others. Filters never take them away again.
  const known = [...new Set([...actions, ...entries.map(({ action }) => action)])];
  if (known.length > actions.length) setActions(known);

  async function loadMore(): Promise<void> {
    opened.current = pages.length + 1;
    setLater({ ...later, isLoading: true });
    const next: Later = await readPage(received.length).then(
      (page) => ({ first, pages: [...later.pages, page] }),
      (failure) => ({ ...later, failure }),
    );
    setLater((now) => (now?.first === first ? next : now));
  }

  const failure = first ? later.failure : read.failure;
  const failedAs = statusOf(failure) === 403 ? "denied" : "unavailable";
  return {
    /** The opened pages. */
    read,
    status: failure ? failedAs : first ? "ready" : "loading",
    entries,
    hasMore: hasNext(pages),
    isLoadingMore: later.isLoading ?? false,
    loadMore,
    /** Reads from the first page on. */
    beginAnew: () => setRound((last) => last + 1),
    /** The codes of all actions that have words, and of all others that were shown so far. */
    actions: known,
  } as const;
}
