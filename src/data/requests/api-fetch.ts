// Every request to the platform's HTTP API goes through here. It makes sure that requests, and the access token with
// them, go to the API's own origin only. What an answer means is for the callers to decide.
import { readJson } from "../long-values/read-json.ts";
import { API_ORIGIN } from "../settings.ts";
import { countRequest } from "./running-requests.ts";

export type AccessTokenProvider = () => Promise<string | null | undefined>;

type Sender = (address: string, init?: RequestInit) => Promise<Response>;

/** `isSafe`: this device sends it again if the page is closed before the answer (`from-queue.ts`). */
export type ApiRequest = RequestInit & { isSafe?: boolean };

/** The request got no answer. It is a `TypeError`, like the browser's own network failure, but says more. */
export class ApiNetworkError extends TypeError {
  override readonly name = "ApiNetworkError";
  readonly path: string;
  /** The browser reported itself offline when the failure came. */
  readonly offline: boolean;

  constructor(path: string, offline: boolean, cause: unknown) {
    const reason = offline ? "no network connection" : "the request did not reach the server";
    super(`ApiNetworkError: ${reason} — ${path}`, { cause });
    this.path = path;
    this.offline = offline;
  }
}

export function isApiNetworkError(value: unknown): boolean {
  return typeof value === "object" && value !== null && "name" in value && value.name === "ApiNetworkError";
}

/** Turns the browser's network failure into an `ApiNetworkError`. Other errors, aborts too, stay as they are. */
export function asNetworkError(error: unknown, path: string): unknown {
  if (!(error instanceof TypeError) || error.name === "AbortError" || isApiNetworkError(error)) return error;
  return new ApiNetworkError(path, globalThis.navigator?.onLine === false, error);
}

/** The JSON of an answer. When the connection breaks while it is read, that is a network failure too. */
export async function readAnswer<Answer>(response: Response, path: string): Promise<Answer> {
  try {
    return (await readJson(response)) as Answer;
  } catch (error) {
    throw asNetworkError(error, path);
  }
}

/**
 * For callers that read refusals as well: null when there is no JSON. Throws only when the connection breaks within a
 * successful answer, because nobody knows what it said.
 */
export async function readAnswerOrNull<Answer>(response: Response, path: string): Promise<Answer | null> {
  try {
    return await readAnswer(response, path);
  } catch (error) {
    if (response.ok && !(error instanceof SyntaxError)) throw error;
    return null;
  }
}

export const isWrite = (init?: RequestInit): boolean =>
  !["GET", "HEAD"].includes((init?.method ?? "GET").toUpperCase());

/** Takes tens of thousands of pieces of an archive, for hours. None of them changes what the screens show. */
export const STAGING_AREA = "/api/staff/import/v4-stage";

/**
 * Moving an archive and preparing an export take minutes or hours, and nothing is lost when the page is closed meanwhile.
 * The platform goes on preparing when nobody waits for the answer.
 */
const isLongRun = (pathname: string) =>
  pathname === STAGING_AREA || /^\/api\/staff\/exports\/[^/]+\/(download\/|resolve$)/.test(pathname);

/**
 * A server whose settings don't name the page's address refuses every write. That is the server's own trouble, and says
 * nothing about what was sent or what its sender may do.
 */
async function withoutBlame(response: Response): Promise<Response> {
  if (response.status !== 403) return response;
  const body = await response
    .clone()
    .json()
    .catch(() => null);
  return body?.error === "foreign_origin"
    ? new Response(null, { status: 500, headers: response.headers })
    : response;
}

/** A person's work. The others are the app's own business: where alerts go, and an operator's switch into a clinic. */
const isWork = (pathname: string) =>
  /^\/api\/staff\/(?!(push|superadmin)\/)/.test(pathname) && !isLongRun(pathname);

const SENTINEL = "https://app-path.invalid";

/** Throws when the path could lead to another host. Returns it as the server will see it, without the query. */
function guardPath(path: string): string {
  let url: URL | null = null;
  try {
    if (/^\/(?!\/)/.test(path)) url = new URL(path, SENTINEL);
  } catch {
    // not an address: refused below
  }
  if (url?.origin !== SENTINEL || /%2f|%5c/i.test(url.pathname)) {
    const given = JSON.stringify(path);
    throw new TypeError(`apiBase: expected an app-relative path (e.g. '/api/staff/session'), got ${given}`);
  }
  return url.pathname;
}

/**
 * `origin` is the API's; empty when the pages are served from it. `tabs`: tells the other pages on this device of settled
 * writes.
 */
export function createApi(origin: string, tabs: BroadcastChannel | null = null) {
  // Only these paths ask for the access token. With an origin they also carry it. Without one the cookies hold the
  // staff's session, and asking for its token renews them in time.
  const tokenPaths = origin ? /^\/api\/(staff|portal)(\/|$)/ : /^\/api\/staff(\/|$)/;
  let provider: AccessTokenProvider | undefined;
  let mutationMs = 0;
  let writes = 0;
  let sender: Sender = (address, init) => fetch(address, init);
  const work = new Set<Promise<unknown>>();
  const countWrite = () => {
    mutationMs = Date.now();
    writes += 1;
  };
  tabs?.addEventListener("message", countWrite);

  async function accessToken(pathname: string): Promise<string | null> {
    if (!tokenPaths.test(pathname)) return null;
    try {
      const token: unknown = await provider?.();
      return typeof token === "string" && token ? token : null;
    } catch {
      return null;
    }
  }

  async function send(path: string, pathname: string, init?: ApiRequest): Promise<Response> {
    const token = await accessToken(pathname);
    let options = init;
    if (origin) {
      const headers = new Headers(init?.headers);
      if (token && !headers.has("authorization")) headers.set("authorization", `Bearer ${token}`);
      options = { ...init, headers, credentials: "omit" };
    }
    try {
      const address = origin + path;
      const answer = isLongRun(pathname) ? fetch(address, options) : countRequest(sender(address, options));
      return isWrite(init) ? await withoutBlame(await answer) : await answer;
    } catch (error) {
      throw asNetworkError(error, path);
    } finally {
      if (isWrite(init) && pathname !== STAGING_AREA) {
        countWrite();
        tabs?.postMessage(null);
      }
    }
  }

  /** Counts `step` as a write that would be lost with the page, until it has settled. Returns it. */
  function noteWork<Step extends Promise<unknown>>(step: Step): Step {
    const forget = () => void work.delete(step);
    work.add(step);
    step.then(forget, forget);
    return step;
  }

  /** The same for a part of a request, if that is a person's write. */
  const noteRequest = <Step extends Promise<unknown>>(
    path: string,
    init: ApiRequest | undefined,
    step: Step,
  ) => (isWrite(init) && isWork(guardPath(path)) && !init?.isSafe ? noteWork(step) : step);

  return {
    noteWork,
    noteRequest,

    /** Resolves with any answer, also with a refusal. Throws at once when the path is not app-relative. */
    apiFetch(path: string, init?: ApiRequest): Promise<Response> {
      const pathname = guardPath(path);
      return noteRequest(path, init, send(path, pathname, init));
    },

    apiUrl(path: string): string {
      guardPath(path);
      return origin + path;
    },

    /** Address and headers for an upload that needs progress events. */
    async apiXhrTarget(path: string): Promise<{ url: string; headers: Record<string, string> }> {
      const token = await accessToken(guardPath(path));
      return { url: origin + path, headers: origin && token ? { authorization: `Bearer ${token}` } : {} };
    },

    apiBase: (): string => origin,

    /** The pages are packaged into an app and talk to a remote API. */
    isBundledShell: (): boolean => origin !== "",

    setShellAccessTokenProvider(next: AccessTokenProvider): void {
      provider = next;
    },

    /** For everything but archives, which take hours. */
    setSender(next: Sender): void {
      sender = next;
    },

    /** When the last write settled, here or in another tab, in milliseconds since the epoch; 0 before any. */
    lastMutationMs: (): number => mutationMs,

    /** The staff's writes that would be lost with the page. */
    unansweredWrites: (): Promise<unknown>[] => [...work],

    /** Calls `react` after each write of another page on this device. Returns the function that ends that. */
    onWriteElsewhere(react: () => void): () => void {
      tabs?.addEventListener("message", react);
      return () => tabs?.removeEventListener("message", react);
    },

    /** How many writes have settled. Unlike `lastMutationMs` it also tells apart two within one millisecond. */
    settledWrites: (): number => writes,
  };
}

export const {
  apiFetch,
  apiUrl,
  apiXhrTarget,
  apiBase,
  isBundledShell,
  setSender,
  setShellAccessTokenProvider,
  lastMutationMs,
  noteRequest,
  noteWork,
  onWriteElsewhere,
  settledWrites,
  unansweredWrites,
} = createApi(API_ORIGIN, globalThis.document ? new BroadcastChannel("tvr-writes") : null);
