// Undoes an entry of the activity log and says what came of it. If no clear answer comes, the change may be undone all the
// same: then the log itself knows.
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Id } from "../../../data/records/session.ts";
import { codeOf, isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { NO_FILTERS } from "./use-activity-log.ts";

/** "unclear": not even the log could be read. `reason`: the clinic's own code for the refusal. */
export type UndoOutcome = "done" | "failed" | "unclear" | { reason: string };

export async function undoEntry(
  db: Pick<ClinicData, "undoActivity" | "getActivity">,
  id: Id,
): Promise<UndoOutcome> {
  try {
    const answer = await db.undoActivity(id);
    if (answer?.ok === true) return "done";
    if (typeof answer?.reason === "string") return { reason: answer.reason };
  } catch (error) {
    const reason = codeOf(error);
    if (!isRetryable(statusOf(error))) return reason ? { reason } : "failed";
  }
  try {
    const { rows } = await db.getActivity(NO_FILTERS, 0);
    return rows.some(({ undoOf }) => undoOf === id) ? "done" : "failed";
  } catch {
    return "unclear";
  }
}
