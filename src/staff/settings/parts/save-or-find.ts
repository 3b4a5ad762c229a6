// When the answer to a change gets lost, nobody knows whether the clinic has the change. This looks before somebody is told
// that it was not saved.
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";

/** `find` answers what the clinic has if that is the change, and otherwise null. */
export async function saveOrFind<Saved>(
  save: () => Promise<Saved>,
  find: () => Promise<Saved | null>,
): Promise<Saved> {
  try {
    return await save();
  } catch (error) {
    const found = isRetryable(statusOf(error)) ? await find().catch(() => null) : null;
    if (found === null) throw error;
    return found;
  }
}
