// The one client of the hosted sign-in service. It tells three outcomes apart that lead people to different
// places: an answer, a refusal, and a service that was not reached, which never signs anybody out.
import type {
  Factor,
  HostedAnswer,
  HostedClient,
  HostedError,
  HostedSession,
  HostedUnreached,
  HostedUser,
} from "../records/hosted-account.ts";
import { HOSTED_AUTH_KEY, HOSTED_AUTH_URL } from "../settings.ts";
import { type CookieStore, documentCookies } from "./cookie-store.ts";
import { dropHeldSession, holdSession, inDeviceTime, readClaims, readHeldSession } from "./held-session.ts";
import { codeChallenge, forgetVerifier, newVerifier, readVerifier } from "./sign-in-proof.ts";

export type HostedSettings = {
  /** Of the service; may be relative to the page. */
  address: string;
  key: string;
  cookies: CookieStore;
  /** A step without an answer after this time counts as unreached. */
  limitMs?: number;
};

/** A token this near its end could run out on the way. */
const NEARLY_OVER_SECONDS = 30;
/** Answers of a gateway that did not reach the service behind it. */
const GATEWAY_FAILURES = [502, 503, 504];

const refused = (status: number, code: string, message: string): { data: null; error: HostedError } => ({
  data: null,
  error: { status, code, message },
});
const unreached = (message: string): { data: null; error: HostedUnreached } => ({
  data: null,
  error: { __isAuthError: true, name: "AuthRetryableFetchError", message },
});
const nobodySignedIn = () => refused(401, "session_missing", "nobody is signed in");

const isRefusal = (error: HostedError | HostedUnreached | null, status: number) =>
  error !== null && "status" in error && error.status === status;

export function createHostedClient({ address, key, cookies, limitMs = 8000 }: HostedSettings): HostedClient {
  let refreshing: Promise<HostedAnswer<HostedSession>> | null = null;

  async function call<Data>(
    method: "GET" | "POST",
    path: string,
    { body, token }: { body?: unknown; token?: string } = {},
  ): Promise<HostedAnswer<Data>> {
    const headers = new Headers({ "x-client-key": key });
    if (body) headers.set("content-type", "application/json");
    if (token) headers.set("authorization", `Bearer ${token}`);
    try {
      const response = await fetch(address + path, {
        method,
        headers,
        body: body ? JSON.stringify(body) : undefined,
        cache: "no-store",
        credentials: "omit",
        signal: AbortSignal.timeout(limitMs),
      });
      const text = await response.text();
      if (GATEWAY_FAILURES.includes(response.status)) return unreached(`answered ${response.status}`);
      if (response.ok) return { data: JSON.parse(text), error: null };
      const { code = "", message = "" } = parseRefusal(text);
      return refused(response.status, code, message);
    } catch (error) {
      // No answer, none in time, or a page that somebody on the way put in its place.
      return unreached(String(error));
    }
  }

  /** Calls as the person signed in. A token that the service no longer takes is renewed once. */
  async function callSignedIn<Data>(
    method: "GET" | "POST",
    path: string,
    body?: unknown,
  ): Promise<HostedAnswer<Data>> {
    const session = await readSession();
    if (session.error) return session;
    if (!session.data) return nobodySignedIn();
    const answer = await call<Data>(method, path, { body, token: session.data.access_token });
    if (!isRefusal(answer.error, 401)) return answer;
    const renewed = await refreshSession();
    if (renewed.error) return renewed;
    return call(method, path, { body, token: renewed.data.access_token });
  }

  function keep(answer: HostedAnswer<HostedSession>): HostedAnswer<HostedSession> {
    if (answer.error) return answer;
    const session = inDeviceTime(answer.data);
    holdSession(cookies, session);
    return { data: session, error: null };
  }

  async function readSession(): Promise<HostedAnswer<HostedSession | null>> {
    const held = readHeldSession(cookies);
    if (!held || held.expires_at - NEARLY_OVER_SECONDS > Date.now() / 1000)
      return { data: held, error: null };
    return refreshSession();
  }

  function refreshSession(): Promise<HostedAnswer<HostedSession>> {
    refreshing ??= renew().finally(() => {
      refreshing = null;
    });
    return refreshing;
  }

  async function renew(): Promise<HostedAnswer<HostedSession>> {
    const old = readHeldSession(cookies);
    if (!old) return nobodySignedIn();
    const answer = await call<HostedSession>("POST", "/refresh", {
      body: { refresh_token: old.refresh_token },
    });
    // Meanwhile another tab may have stored a newer session, or somebody signed out. That counts, whatever the
    // service answered here.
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

  return {
    readSession,
    refreshSession,

    async signOut(scope) {
      const held = readHeldSession(cookies);
      dropHeldSession(cookies);
      if (!held) return { data: null, error: null };
      const { error } = await call("POST", "/sign-out", { body: { scope }, token: held.access_token });
      // A session that the service no longer knows is signed out already.
      return { data: null, error: isRefusal(error, 401) ? null : error };
    },

    async signInWithPassword(email, password) {
      return keep(await call("POST", "/sign-in", { body: { email, password } }));
    },

    async readUser() {
      const session = await readSession();
      if (session.error) return session;
      return session.data ? callSignedIn<HostedUser>("GET", "/user") : { data: null, error: null };
    },

    async readAssurance() {
      const session = await readSession();
      if (session.error) return session;
      // Without a session there is no second factor to ask for.
      if (!session.data) return { data: { current: "aal1", next: "aal1" }, error: null };
      const user = await callSignedIn<HostedUser>("GET", "/user");
      if (user.error) return user;
      const current = readClaims(session.data.access_token).aal === "aal2" ? "aal2" : "aal1";
      const next = user.data.factors.some(({ status }) => status === "verified") ? "aal2" : "aal1";
      return { data: { current, next }, error: null };
    },

    async listFactors() {
      const answer = await callSignedIn<{ all: Factor[] }>("GET", "/factors");
      return answer.error ? answer : { data: answer.data.all, error: null };
    },

    challengeFactor: (factorId) => callSignedIn("POST", `/factors/${encodeURIComponent(factorId)}/challenge`),

    async verifyFactor(factorId, challengeId, code) {
      const path = `/factors/${encodeURIComponent(factorId)}/verify`;
      return keep(await callSignedIn("POST", path, { challengeId, code }));
    },

    async startOAuth(provider, returnTo, { skipRedirect = false } = {}) {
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

    async exchangeCode(code) {
      const verifier = readVerifier();
      if (!verifier) return refused(400, "invalid_code", "no sign-in was begun on this device");
      const answer = await call<HostedSession>("POST", "/exchange", {
        body: { code, code_verifier: verifier },
      });
      if (!answer.error) forgetVerifier();
      return keep(answer);
    },

    async readEffectiveProfile() {
      const answer = await callSignedIn<{ id: string; role: string }[]>(
        "POST",
        "/rpc/effective_staff_profile",
      );
      return answer.error ? answer : { data: answer.data[0] ?? null, error: null };
    },
  };
}

function parseRefusal(text: string): Partial<HostedError> {
  try {
    return JSON.parse(text) ?? {};
  } catch {
    return {};
  }
}

let client: HostedClient | undefined;

export function getBackendClient(): HostedClient {
  client ??= createHostedClient({
    address: HOSTED_AUTH_URL,
    key: HOSTED_AUTH_KEY,
    cookies: documentCookies,
  });
  return client;
}
