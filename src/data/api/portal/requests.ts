// Requests to the patients' portal and the clinic's public site. They are never repeated and nothing is cached, so that
// a failure reaches the screen at once.
import { apiFetch, readAnswer } from "../../requests/api-fetch.ts";
import { noteClinicTime } from "../../requests/clinic-clock.ts";
import { readPages } from "../../requests/pages.ts";

export class PortalApiError extends Error {
  override readonly name = "PortalApiError";
  readonly path: string;
  readonly status: number;
  /** When the server says how long to wait. */
  readonly retryAfterSec?: number;

  constructor(path: string, response: Response) {
    super(`${path} → ${response.status}`);
    this.path = path;
    this.status = response.status;
    const seconds = response.headers.get("retry-after") ?? "";
    if (/^\d+$/.test(seconds) && Number(seconds) > 0) this.retryAfterSec = Number(seconds);
  }
}

export const isRateLimited = (error: unknown): boolean =>
  (error as { status?: unknown } | null | undefined)?.status === 429;

type ShownSession = {
  /** Whether this browser's requests go out in somebody else's name by now. They aren't sent then. */
  isOther: () => boolean;
  end: () => void;
};
let shown: ShownSession | null = null;

/**
 * Calls `end` when a request finds that the session whose data the page shows has ended: it ran out, or the clinic or
 * another window ended it. Returns a function that stops that.
 */
export function watchPortalSession(session: ShownSession): () => void {
  shown = session;
  return () => {
    if (shown === session) shown = null;
  };
}

/** The answer, whatever its status. A request that finds the session ended never settles: its screen is gone. */
export async function portalFetch(path: string, init?: RequestInit): Promise<Response> {
  // Somebody may sign in again before a late answer comes. It says nothing about their new session.
  const session = shown;
  const headers = { "content-type": "application/json" };
  const response = await (session?.isOther()
    ? null
    : apiFetch(path, { headers, cache: "no-store", ...init }));
  if (response) {
    noteClinicTime(response);
    if (response.status !== 401 || !session) return response;
  }
  if (session === shown) session?.end();
  return new Promise(() => {});
}

export async function portalRequest<Answer>(path: string, init?: RequestInit): Promise<Answer> {
  const response = await portalFetch(path, init);
  if (response.ok) return readAnswer(response, path);
  // Unread, it would keep its connection from other requests.
  void response.body?.cancel();
  throw new PortalApiError(path, response);
}

/** Null when there is nothing, or nobody is signed in. */
export async function portalRequestOrNull<Answer>(path: string): Promise<Answer | null> {
  try {
    return await portalRequest<Answer>(path);
  } catch (error) {
    if (error instanceof PortalApiError && [401, 404].includes(error.status)) return null;
    throw error;
  }
}

/** Every page of a long list, the older items first. */
export const readPortalPages = <Item>(path: string): Promise<Item[]> => readPages(path, portalRequest);
