/*
 * Checks which reads go out when a screen opens, when it is reloaded and when the network returns.
 * Fake reads log their names in `asked`, and `areAsked` compares that log after each step.
 */
import { afterEach, expect, test } from "vitest";
import { useNotesStore } from "../../data/clinic-data/notes-store.ts";
import { markReachable, markUnreachable } from "../../data/offline/sync-status.ts";
import { reloadScreen } from "../reads/use-read.ts";
import { useStaff } from "../staff-context.tsx";
import { renderStaff } from "../staff-fixture.tsx";
import { useSharedReads } from "./use-shared-reads.ts";

// Reachability is shared beyond the rendered tree, so a test that fails halfway must not leave it
// off.
afterEach(markReachable);

function Home() {
  const { db, session } = useStaff();
  useSharedReads();
  useNotesStore(db, session.clinician.id);
  return null;
}

test("what the frame reads for all screens is read anew with the screen, and when the network is back", async () => {
  const asked: string[] = [];
  const answer = (name: string) => async () => {
    asked.push(name);
    return [] as never;
  };
  const db = {
    countRequestedReservations: answer("requests"),
    getNotifications: answer("notifications"),
    getAllAnnotations: answer("notes"),
  };
  await renderStaff(<Home />, { db, staff: { refreshSession: answer("session") } });
  // Names must be given in alphabetical order, as the log is sorted to ignore which read came
  // first. Emptying it lets the next step count only its own reads; a double one fails the
  // comparison.
  const areAsked = async (...names: string[]) => {
    await expect.poll(() => asked.toSorted()).toEqual(names);
    asked.length = 0;
  };
  // The session is not read on opening, only from the reload on.
  await areAsked("notes", "notifications", "requests");
  reloadScreen();
  await areAsked("notes", "notifications", "requests", "session");
  markUnreachable();
  markReachable();
  await areAsked("notes", "notifications", "requests", "session");
});
