// Calls to the staff API that fail when it refuses.
import { untilForgotten } from "../page-memory.ts";
import type { UnarriveResult } from "../records/unarrive-result.ts";
import { ApiNetworkError, isWrite, readAnswer } from "./api-fetch.ts";
import { heldAnswer, noteOrigin } from "./held-answers.ts";
import { isGone, staffFailure } from "./request-errors.ts";
import { countRequest, isAsking, whenQuiet } from "./running-requests.ts";
import { shareRead } from "./shared-reads.ts";
import { staffFetch } from "./staff-fetch.ts";

/** So long a read of thousands of rows waits for others. */
const LONG_READ_WAITS_MS = 5000;

let lastTurn = Promise.resolve();

/** Long reads begin one after another, and after whatever somebody has asked for before. */
function whenLongReadMayBegin(): Promise<void> {
  lastTurn = lastTurn.then(() => (isAsking() ? whenQuiet(LONG_READ_WAITS_MS) : undefined));
  return lastTurn;
}

/** Identical reads without options share one request. One of a low priority lets those go first that were asked before. */
export function staffRequestDeduped<Answer>(path: string, init?: RequestInit): Promise<Answer> {
  const { priority, ...options } = init ?? {};
  if (Object.keys(options).length > 0) return staffRequest(path, init);
  return shareRead(path, async () => {
    if (priority === "low") await whenLongReadMayBegin();
    return countRequest(staffRequest<Answer>(path, init));
  });
}

export async function staffRequest<Answer>(path: string, init?: RequestInit): Promise<Answer> {
  const life = untilForgotten();
  const held = isWrite(init) ? null : heldAnswer(path);
  const response = await send(path, init, held?.tag);
  if (held && response.status === 304) {
    // There is none, but otherwise browsers list the request as broken off.
    await response.text();
    return held.answer as Answer;
  }
  if (!response.ok) throw staffFailure(path, response.status, await readBody(response));
  const answer = await readAnswer<Answer>(response, `/api/staff${path}`);
  const tag = response.headers.get("etag");
  if (tag && !isWrite(init) && !life.aborted) noteOrigin(answer, { path, tag });
  return answer;
}

/** Null when the record does not exist. */
export async function staffRequestOrNull<Answer>(path: string, init?: RequestInit): Promise<Answer | null> {
  try {
    return await staffRequestDeduped<Answer>(path, init);
  } catch (error) {
    if (isGone(error)) return null;
    throw error;
  }
}

/** For updates and deletions. Only a refusal is read. A record that is already gone counts as done. */
export async function staffRequestNoBody(path: string, init?: RequestInit): Promise<void> {
  const response = await sendUnread(path, init);
  if (!response.ok && response.status !== 404) {
    throw staffFailure(path, response.status, await readBody(response));
  }
}

/** The same, but it fails when the record does not exist. */
export async function staffRequestNoBodyStrict(path: string, init?: RequestInit): Promise<void> {
  const response = await sendUnread(path, init);
  if (!response.ok) throw staffFailure(path, response.status, await readBody(response));
}

/** Takes back a patient's arrival; null when the booking no longer exists. */
export async function unarriveReservation(id: string): Promise<UnarriveResult | null> {
  const path = `/reservations/${encodeURIComponent(id)}/unarrive`;
  const response = await sendUnread(path, { method: "POST" });
  if (response.status === 404) return null;
  if (!response.ok && response.status !== 409) throw staffFailure(path, response.status);
  const body = await readBody(response);
  if (!response.ok) {
    return { ok: false, reason: body?.reason ?? "visit_has_data", blockedBy: body?.blockedBy };
  }
  return {
    ok: true,
    status: body?.status ?? "booked",
    noop: body?.noop === true,
    archivedVisits: body?.archivedVisits ?? 0,
    archivedVisitId: body?.archivedVisitId,
  };
}

/** `tag`: of the answer that this page has already. */
function send(path: string, init?: RequestInit, tag?: string): Promise<Response> {
  const headers = new Headers({ "content-type": "application/json" });
  if (tag) headers.set("if-none-match", tag);
  new Headers(init?.headers).forEach((value, name) => {
    headers.set(name, value);
  });
  const request = { ...init, headers, cache: "no-store" } as const;
  return staffFetch(`/api/staff${path}`, request, { repeats5xx: true });
}

/**
 * For answers that are not read. A web page instead of the answer comes from the network on the way, such as a
 * provider's reminder of an unpaid bill: the request has not reached the server.
 */
async function sendUnread(path: string, init?: RequestInit): Promise<Response> {
  const response = await send(path, init);
  const isWebPage = /^text\/html\b/i.test(response.headers.get("content-type") ?? "");
  if (response.ok && isWebPage) throw new ApiNetworkError(`/api/staff${path}`, false, response);
  return response;
}

// biome-ignore lint/suspicious/noExplicitAny: what the server sent; each reader takes the fields it knows
async function readBody(response: Response): Promise<any> {
  return response.json().catch(() => null);
}
