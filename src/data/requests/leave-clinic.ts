// The operator's way out of a clinic: it ends their stay in somebody's seat, and also a look at a patient's portal.
import { apiFetch } from "./api-fetch.ts";
import { staffFailure } from "./request-errors.ts";

/**
 * Fails unless the platform says that it is done. For somebody who is in no clinic it changes nothing. `send` is `staffFetch`
 * on pages of the staff, where a lost session is renewed first.
 */
export async function leaveClinic(send: typeof apiFetch = apiFetch): Promise<void> {
  const { ok, status } = await askToLeave(send);
  if (!ok) throw staffFailure("/superadmin/exit", status);
}

/** With any answer, also a refusal, the browser deletes its copies of patients' photos and documents. */
export const askToLeave = (send = apiFetch): Promise<Response> =>
  send("/api/staff/superadmin/exit", { method: "POST" });
