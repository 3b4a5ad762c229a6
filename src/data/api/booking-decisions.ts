// Approving and refusing booking requests from the clinic's web site. The operation names are also those of the
// decisions that wait for the network.
import type { Reservation } from "../records/bookings.ts";
import type { Id } from "../records/session.ts";
import { readAnswerOrNull } from "../requests/api-fetch.ts";
import { staffFetch } from "../requests/staff-fetch.ts";

export const APPROVE_OP = "booking:approve";
export const DECLINE_OP = "booking:decline";

export function approveRequestRaw(id: Id, atAnyHour = false): Promise<Reservation> {
  return decide(APPROVE_OP, id, "approve", atAnyHour ? { atAnyHour } : {});
}

export function declineRequestRaw(id: Id, reason: string): Promise<Reservation> {
  return decide(DECLINE_OP, id, "decline", { reason });
}

/** Why the server refused a decision, such as "already_declined". */
export function refusalReasonOf(error: unknown): string | null {
  return (error instanceof Error && /\[([a-z_]{1,40})\] → \d{3}$/.exec(error.message)?.[1]) || null;
}

async function decide(op: string, id: Id, action: string, body: object): Promise<Reservation> {
  const path = `/api/staff/reservations/${encodeURIComponent(id)}/${action}`;
  const response = await staffFetch(path, {
    method: "POST",
    headers: { "content-type": "application/json" },
    cache: "no-store",
    body: JSON.stringify(body),
  });
  // biome-ignore lint/suspicious/noExplicitAny: what the server sent
  const answer = await readAnswerOrNull<any>(response, path);
  if (!response.ok) {
    const reason = answer?.reason;
    const why = typeof reason === "string" && /^[a-z_]{1,40}$/.test(reason) ? ` [${reason}]` : "";
    throw new Error(`${op} ${action} refused${why} → ${response.status}`, { cause: answer });
  }
  const reservation = answer?.reservation ?? answer;
  if (!reservation?.id) throw new Error(`${op} ${action} unreadable body → ${response.status}`);
  return reservation;
}
