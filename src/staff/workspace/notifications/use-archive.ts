// The pages of the archive that were loaded so far. Each time it opens, it starts again from the newest page, and late
// answers from before are ignored.
import { useCallback, useEffect, useRef, useState } from "react";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import type { StaffMember } from "../../../data/records/session.ts";

type Archive = {
  state: "loading" | "failed" | "ready";
  items: Notification[];
  /**
   * Null when no older page is known, and loadOlder then returns without a request.
   */
  nextCursor: string | null;
  isLoadingOlder: boolean;
  staff: StaffMember[];
};

const NOTHING_YET: Archive = {
  state: "loading",
  items: [],
  nextCursor: null,
  isLoadingOlder: false,
  staff: [],
};

export function useArchive(db: Pick<ClinicData, "listNotificationArchive" | "getStaff">, isOpen: boolean) {
  const [archive, setArchive] = useState(NOTHING_YET);
  // Only reload raises this number. loadOlder borrows the current one, so a reload that starts in
  // the meantime shuts out its answer.
  const newestLoad = useRef(0);

  /** Ignores changes from all but the newest load. */
  const changer = useCallback((load: number) => {
    return (change: (before: Archive) => Partial<Archive>) => {
      if (load === newestLoad.current) setArchive((before) => ({ ...before, ...change(before) }));
    };
  }, []);

  const reload = useCallback(async () => {
    newestLoad.current += 1;
    const change = changer(newestLoad.current);
    // Items and cursor stay as they were, so a reload that fails still holds the pages from
    // before.
    change(() => ({ state: "loading", isLoadingOlder: false }));
    try {
      // If either request fails, neither result is stored.
      const [page, staff] = await Promise.all([db.listNotificationArchive(), db.getStaff()]);
      change(() => ({ state: "ready", items: page.items, nextCursor: page.nextCursor, staff }));
    } catch {
      change(() => ({ state: "failed" }));
    }
  }, [db, changer]);

  async function loadOlder() {
    if (!archive.nextCursor || archive.isLoadingOlder) return;
    const change = changer(newestLoad.current);
    change(() => ({ isLoadingOlder: true }));
    try {
      const page = await db.listNotificationArchive(archive.nextCursor);
      // Merges into the items held when the answer arrives, not those of the render in which
      // loadOlder was called.
      change(({ items }) => ({ items: withOlder(items, page.items), nextCursor: page.nextCursor }));
    } catch {
      // The button can be pressed again.
    }
    // Runs after success and failure alike. If a reload came in between, this is ignored, but that
    // reload has already reset the flag.
    change(() => ({ isLoadingOlder: false }));
  }

  useEffect(() => {
    if (isOpen) void reload();
  }, [isOpen, reload]);

  return { ...archive, reload, loadOlder };
}

function withOlder(items: Notification[], older: Notification[]): Notification[] {
  // An entry that is already listed keeps its first place: [a, b] with an older page [b, c] gives
  // [a, b, c].
  const listed = new Set(items.map(({ id }) => id));
  return [...items, ...older.filter(({ id }) => !listed.has(id))];
}
