// The client of the hosted sign-in service. A call ends in one of three ways: with an answer, with a refusal, or
// without having reached the service. The last one never signs anybody out.
import type { Factor, HostedError, HostedSession, HostedUser } from "../records/hosted-account.ts";
import { HOSTED_AUTH_KEY, HOSTED_AUTH_URL } from "../settings.ts";
import { type CookieStore, documentCookies } from "./cookie-store.ts";
import {
  dropHeldSession,
  heldSessionId,
  holdSession,
  inDeviceTime,
  readClaims,
  readHeldSession,
} from "./held-session.ts";
import { countRequest } from "./running-requests.ts";
import { isAuthRetryableFetchError } from "./session-hooks.ts";
import { codeChallenge, forgetVerifier, newVerifier, readVerifier } from "./sign-in-proof.ts";
import { noteSignOfLife } from "./silence.ts";
import { noteUnended, unendedSessions } from "./unended-sessions.ts";

/** There was no usable answer: try again later. */
type HostedUnreached = { __isAuthError: true; name: "AuthRetryableFetchError"; message: string };

/** Refusals come back as values, never thrown. */
type HostedAnswer<Data> = { data: Data; error: null } | { data: null; error: HostedFailure };
export type HostedFailure = HostedError | HostedUnreached;

/** A new authenticator. It counts only once one of its codes has been verified. */
export type FactorEnrolment = {
  id: string;
  /** The picture is SVG text. An authenticator app gets the secret from either of the two. */
  totp: { qr_code: string; secret: string };
};

type HostedSettings = {
  /** Of the service; may be relative to the page. */
  address: string;
  key: string;
  cookies: CookieStore;
  /** When a call takes longer, the service counts as not reached. */
  limitMs?: number;
};

/** A token this close to its end could expire on the way. */
const NEARLY_OVER_SECONDS = 30;

const HANGS_AFTER_MS = 1000;

const refused = (status: number, code: string, message: string): { data: null; error: HostedError } => ({
  data: null,
  error: { status, code, message },
});
const unreached = (message: string): { data: null; error: HostedUnreached } => ({
  data: null,
  error: { __isAuthError: true, name: "AuthRetryableFetchError", message },
});
const nobodySignedIn = () => refused(401, "session_missing", "nobody is signed in");

/** The service does not know the token's session, or there was no token to send. */
const isSessionless = (error: HostedFailure | null) =>
  error !== null && "status" in error && error.status === 401;

export function createHostedClient({ address, key, cookies, limitMs = 8000 }: HostedSettings) {
  let refreshing: Promise<HostedAnswer<HostedSession>> | null = null;
  /**
   * While the service lets requests hang, each request to the API would wait for it twice: before it is sent, and after
   * its refusal. So no refresh is tried for as long as the service has last kept somebody waiting.
   */
  let refreshableAt = 0;

  async function call<Data>(
    method: "GET" | "POST" | "DELETE",
    path: string,
    { body, token }: { body?: unknown; token?: string } = {},
  ): Promise<HostedAnswer<Data>> {
    const begun = performance.now();
    const noAnswer = (message: string) => {
      const now = performance.now();
      if (now - begun > HANGS_AFTER_MS) refreshableAt = now + (now - begun);
      return unreached(message);
    };
    const headers = new Headers({ "x-client-key": key });
    if (body) headers.set("content-type", "application/json");
    if (token) headers.set("authorization", `Bearer ${token}`);
    try {
      const request = fetch(address + path, {
        method,
        headers,
        body: body ? JSON.stringify(body) : undefined,
        cache: "no-store",
        credentials: "omit",
        signal: AbortSignal.timeout(limitMs),
      });
      const response = await countRequest(request);
      const text = await response.text();
      if (response.status >= 500) return noAnswer(`answered ${response.status}`);
      noteSignOfLife();
      if (response.ok) return { data: JSON.parse(text), error: null };
      const { code = "", message = "" } = parseRefusal(text);
      return refused(response.status, code, message);
    } catch (error) {
      // No answer, none in time, or another page instead of it, such as the sign-in page of a public network.
      return noAnswer(String(error));
    }
  }

  /** Calls with the signed-in person's token. When the service refuses it, it is renewed once. */
  async function callSignedIn<Data>(
    method: "GET" | "POST" | "DELETE",
    path: string,
    body?: unknown,
  ): Promise<HostedAnswer<Data>> {
    const session = await readSession();
    if (session.error) return session;
    if (!session.data) return nobodySignedIn();
    const answer = await call<Data>(method, path, { body, token: session.data.access_token });
    if (!isSessionless(answer.error)) return answer;
    // Another request may have renewed the session while this one was on its way.
    const held = readHeldSession(cookies);
    const isRenewed = held && held.access_token !== session.data.access_token;
    const renewed = isRenewed ? { data: held, error: null } : await refreshSession();
    if (renewed.error) return renewed;
    return call(method, path, { body, token: renewed.data.access_token });
  }

  function keep(answer: HostedAnswer<HostedSession>): HostedAnswer<HostedSession> {
    if (answer.error) return answer;
    // Storing this would overwrite a good session.
    if (!answer.data?.access_token) return unreached("answered without a session");
    const session = inDeviceTime(answer.data);
    holdSession(cookies, session);
    return { data: session, error: null };
  }

  /** The session held in this browser, or null. It is refreshed first when its access token has run out. */
  async function readSession(): Promise<HostedAnswer<HostedSession | null>> {
    const held = readHeldSession(cookies);
    if (!held || held.expires_at - NEARLY_OVER_SECONDS > Date.now() / 1000)
      return { data: held, error: null };
    return refreshSession();
  }

  function refreshSession(): Promise<HostedAnswer<HostedSession>> {
    refreshing ??= renew()
      .catch((error) => unreached(String(error)))
      .finally(() => {
        refreshing = null;
      });
    return refreshing;
  }

  async function renew(): Promise<HostedAnswer<HostedSession>> {
    const old = readHeldSession(cookies);
    if (!old) return nobodySignedIn();
    if (performance.now() < refreshableAt) return unreached("has just let a request hang");
    const answer = await call<HostedSession>("POST", "/refresh", {
      body: { refresh_token: old.refresh_token },
    });
    // Another tab may have stored a newer session meanwhile, or signed out. That counts more than this answer.
    const held = readHeldSession(cookies);
    if (held?.refresh_token !== old.refresh_token)
      return held ? { data: held, error: null } : nobodySignedIn();
    if (!answer.error) return keep(answer);
    if ("code" in answer.error && answer.error.code === "refresh_token_invalid") {
      dropHeldSession(cookies);
      return answer;
    }
    // Only the refusal of the refresh token ends a session.
    return unreached(answer.error.message);
  }

  async function endSession(token: string, scope: "local" | "global"): Promise<HostedAnswer<unknown>> {
    const id = String(readClaims(token).session_id);
    noteUnended(id, true); // first, because the page may be closed before the answer comes
    const answer = await call("POST", "/sign-out", { body: { scope }, token });
    if (!isAuthRetryableFetchError(answer.error)) noteUnended(id, false);
    return answer;
  }

  return {
    readSession,
    refreshSession,

    /** Drops the session's cookies whatever the service answers. */
    async signOut(scope: "local" | "global"): Promise<HostedAnswer<null>> {
      const held = readHeldSession(cookies);
      dropHeldSession(cookies);
      const { error } = held ? await endSession(held.access_token, scope) : nobodySignedIn();
      // Without a session this browser is signed out already. The sessions on other devices live on, so that a "global"
      // sign-out has failed.
      return { data: null, error: scope === "local" && isSessionless(error) ? null : error };
    },

    /** Tells the service of the sign-outs that it missed. False when it still could not be told of all. */
    async endLeftSessions(): Promise<boolean> {
      for (const id of unendedSessions()) {
        const { error } = await call("POST", "/sign-out", { body: { session_id: id } });
        if (!isAuthRetryableFetchError(error)) noteUnended(id, false);
      }
      return unendedSessions().length === 0;
    },

    async signInWithPassword(email: string, password: string): Promise<HostedAnswer<HostedSession>> {
      const answer = keep(await call("POST", "/sign-in", { body: { email, password } }));
      // Somebody else may have begun a sign-in through a provider here. It must not replace this one when it returns.
      if (!answer.error) forgetVerifier();
      return answer;
    },

    /** The account as the service confirms it now; none when nobody is signed in. */
    async readUser(): Promise<HostedAnswer<HostedUser | null>> {
      const session = await readSession();
      if (session.error) return session;
      return session.data ? callSignedIn<HostedUser>("GET", "/user") : { data: null, error: null };
    },

    async listFactors(): Promise<HostedAnswer<Factor[]>> {
      const answer = await callSignedIn<{ all: Factor[] }>("GET", "/factors");
      return answer.error ? answer : { data: answer.data.all, error: null };
    },

    enrolFactor(friendlyName: string): Promise<HostedAnswer<FactorEnrolment>> {
      return callSignedIn("POST", "/factors", { factorType: "totp", friendlyName });
    },

    /** A verified one can only be removed in a session that has passed the second factor. */
    unenrolFactor(factorId: string): Promise<HostedAnswer<{ id: string }>> {
      return callSignedIn("DELETE", `/factors/${encodeURIComponent(factorId)}`);
    },

    challengeFactor(factorId: string): Promise<HostedAnswer<{ id: string }>> {
      return callSignedIn("POST", `/factors/${encodeURIComponent(factorId)}/challenge`);
    },

    async verifyFactor(
      factorId: string,
      challengeId: string,
      code: string,
    ): Promise<HostedAnswer<HostedSession>> {
      const path = `/factors/${encodeURIComponent(factorId)}/verify`;
      const session = heldSessionId(cookies);
      const answer = await callSignedIn<HostedSession>("POST", path, { challengeId, code });
      // The person may have signed out meanwhile, and somebody else in. That counts more than this answer.
      return heldSessionId(cookies) === session ? keep(answer) : nobodySignedIn();
    },

    /** Sends the browser to the provider, or, with `skipRedirect`, only answers the provider's address. */
    async startOAuth(
      provider: "google",
      returnTo: string,
      { skipRedirect = false } = {},
    ): Promise<HostedAnswer<{ url: string }>> {
      try {
        const query = new URLSearchParams({
          provider,
          redirect_to: returnTo,
          code_challenge: await codeChallenge(newVerifier()),
          code_challenge_method: "S256",
        });
        const { href } = new URL(`${address}/authorize?${query}`, location.href);
        if (!skipRedirect) location.assign(href);
        return { data: { url: href }, error: null };
      } catch (error) {
        return refused(0, "sign_in_not_started", String(error));
      }
    },

    async exchangeCode(code: string): Promise<HostedAnswer<HostedSession>> {
      const verifier = readVerifier();
      if (!verifier) return refused(400, "invalid_code", "no sign-in was begun on this device");
      const answer = await call<HostedSession>("POST", "/exchange", {
        body: { code, code_verifier: verifier },
      });
      if (!answer.error) forgetVerifier();
      return keep(answer);
    },

    /** The staff profile in which the signed-in person works now, or null. */
    async readEffectiveProfile(): Promise<HostedAnswer<{ id: string; role: string } | null>> {
      return onlyRow(await callSignedIn("POST", "/rpc/effective_staff_profile"));
    },

    /** The signed-in person's own staff profile, or null. The service shows them nobody else's. */
    async readStaffProfile(userId: string): Promise<HostedAnswer<{ id: string } | null>> {
      const query = new URLSearchParams({ user_id: userId, archived: "false" });
      return onlyRow(await callSignedIn("GET", `/staff-profiles?${query}`));
    },

    /** Ends the operator's visits to clinics, and returns how many were open. */
    endOperatorSwitches(): Promise<HostedAnswer<{ closed: number; error?: unknown }>> {
      return callSignedIn("POST", "/rpc/superadmin_exit");
    },
  };
}

const onlyRow = <Row>(answer: HostedAnswer<Row[]>): HostedAnswer<Row | null> =>
  answer.error ? answer : { data: answer.data[0] ?? null, error: null };

function parseRefusal(text: string): Partial<HostedError> {
  try {
    return JSON.parse(text) ?? {};
  } catch {
    return {};
  }
}

export type HostedClient = ReturnType<typeof createHostedClient>;

let client: HostedClient | undefined;

export function getBackendClient(): HostedClient {
  client ??= createHostedClient({
    address: HOSTED_AUTH_URL,
    key: HOSTED_AUTH_KEY,
    cookies: documentCookies,
  });
  return client;
}
