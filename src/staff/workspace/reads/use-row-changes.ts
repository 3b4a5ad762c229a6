// Changes rows of a list that a screen reads: each change shows at once, and is taken back if the clinic doesn't take it. An
// answer from before the change never undoes it, so the list may be read again at any time.
//
//   const read = useClinicRead("listReservations", window);
//   const { rows, change } = useRowChanges(read, () => db.listReservations(window));
//   const { outcome, error } = await change(id, { status: "arrived" }, () => db.markArrived(id));
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { isSame } from "../../../data/is-same.ts";
import { isOfflineReadFailure } from "../../../data/offline/reads/read-signals.ts";
import type { Id } from "../../../data/records/session.ts";
import {
  answered,
  layOver,
  type PendingChange,
  type PendingChanges,
  settled,
} from "../../../kit/pending-changes.ts";
import type { Read } from "./use-read.ts";
import { useSameRows } from "./use-same.ts";

/** "absent": the row is not in the list any more, so nothing was sent. */
export type ChangeOutcome = "ok" | "refused" | "unreachable" | "absent";

/** `error`: what `send` threw. It may be there although the change is saved: then only the answer was lost. */
type ChangeAnswer<Row> = { outcome: ChangeOutcome; error?: unknown; row?: Row };

const NONE: never[] = [];

/** `readAgain` reads the same list, to find out whether a change was saved whose answer was lost. */
export function useRowChanges<Row extends { id: Id }>(read: Read<Row[]>, readAgain: () => Promise<Row[]>) {
  const [changes, setChanges] = useState<PendingChanges<Row>>(NONE);
  const known = useSameRows(read.value ?? NONE);
  const rows = useMemo(() => layOver(known, changes), [known, changes]);
  const latest = useRef({ read, readAgain, rows, changes });
  Object.assign(latest.current, { read, readAgain, rows });
  const note = useCallback((next: PendingChanges<Row>) => {
    latest.current.changes = next;
    setChanges(next);
  }, []);

  // While other rows are being read, a screen may go on showing the last ones. These lack what is saved meanwhile, so
  // saved changes stay laid over them until the read has ended.
  const { isLoading } = read;
  useEffect(() => {
    const { changes } = latest.current;
    if (!isLoading && changes.length > 0) note(settled(changes).waiting);
  }, [isLoading, note]);

  /**
   * Shows the patch, or with null removes the row, and sends it. `send` answers what the clinic has saved of the row, or
   * null if it refused.
   */
  const change = useCallback(
    async (
      id: Id,
      patch: Partial<Row> | null,
      send: () => Promise<Partial<Row> | null>,
    ): Promise<ChangeAnswer<Row>> => {
      const now = latest.current;
      const row = now.rows.find((each) => each.id === id);
      if (!row) return { outcome: "absent" };
      // By the time the answer comes, the screen may be reading other rows.
      const { read, readAgain } = now;
      const pending: PendingChange<Row> = { id, patch, isSaved: false };
      note([...now.changes, pending]);
      let error: unknown;
      let answer = await send().catch((thrown) => {
        error = thrown;
        return null;
      });
      answer ??= await findSaved(readAgain, id, patch);

      const next = answered(now.changes, pending, answer);
      const { done, waiting } = settled(next);
      note(now.read.isLoading ? next : waiting);
      if (!answer) {
        void now.read.reload();
        return { outcome: isOfflineReadFailure(error) ? "unreachable" : "refused", error, row };
      }
      for (const show of new Set([read.change, now.read.change])) show((saved) => layOver(saved, done));
      return { outcome: "ok", error };
    },
    [note],
  );

  const changing = useMemo(
    () => new Set(changes.flatMap(({ id, isSaved }) => (isSaved ? [] : [id]))),
    [changes],
  );
  return {
    /** With the changes that the clinic has not answered yet. */
    rows,
    change,
    /** The ids of the rows that these concern. */
    changing: changing as ReadonlySet<Id>,
  };
}

/** The clinic may have saved the change, and only its answer was lost. */
async function findSaved<Row extends { id: Id }>(
  readAgain: () => Promise<Row[]>,
  id: Id,
  patch: Partial<Row> | null,
): Promise<Partial<Row> | null> {
  const rows = await readAgain().catch(() => null);
  const row = rows?.find((each) => each.id === id);
  if (!patch) return rows && !row ? {} : null;
  const isSaved = Object.entries(patch).every(([name, value]) => {
    const saved = row?.[name as keyof Row];
    // Of a moment, such as `confirmedAt`, only the clinic knows the exact time.
    return name.endsWith("At") ? Boolean(saved) === Boolean(value) : isSame(saved, value);
  });
  return row && isSaved ? row : null;
}
