// The records of the hosted sign-in service, as its client and the local platform exchange them.

export type HostedUser = {
  id: string;
  email: string;
  app_metadata: { platform_superadmin?: true };
  factors: Factor[];
};

export type Factor = {
  id: string;
  factor_type: "totp";
  status: "verified" | "unverified";
  friendly_name?: string;
};

export type HostedSession = {
  /** A JSON Web Token; its claim `aal` is "aal2" once the second factor was passed in this session. */
  access_token: string;
  refresh_token: string;
  /** Seconds since the epoch. */
  expires_at: number;
  user: HostedUser;
};

export type HostedError = { status: number; code: string; message: string };

/** A request that did not reach the service, or a refresh it could not answer (5xx, 429): try again later. */
export type HostedUnreached = { __isAuthError: true; name: "AuthRetryableFetchError"; message: string };

/** Refusals come back as values, never thrown. */
export type HostedAnswer<Data> =
  { data: Data; error: null } | { data: null; error: HostedError | HostedUnreached };

export type AssuranceLevel = "aal1" | "aal2";

/** The one client of the hosted sign-in service; `getBackendClient` gives it. */
export type HostedClient = {
  /** The session held in this browser, refreshed first when its access token has run out; or none. */
  readSession(): Promise<HostedAnswer<HostedSession | null>>;
  refreshSession(): Promise<HostedAnswer<HostedSession>>;
  /** Drops the session's cookies whatever the service answers. */
  signOut(scope: "local" | "global"): Promise<HostedAnswer<null>>;
  signInWithPassword(email: string, password: string): Promise<HostedAnswer<HostedSession>>;
  /** The account as the service confirms it now; none when nobody is signed in. */
  readUser(): Promise<HostedAnswer<HostedUser | null>>;
  readAssurance(): Promise<HostedAnswer<{ current: AssuranceLevel; next: AssuranceLevel }>>;
  listFactors(): Promise<HostedAnswer<Factor[]>>;
  challengeFactor(factorId: string): Promise<HostedAnswer<{ id: string }>>;
  verifyFactor(factorId: string, challengeId: string, code: string): Promise<HostedAnswer<HostedSession>>;
  /** Sends the browser to the provider, or, with `skipRedirect`, only answers the provider's address. */
  startOAuth(
    provider: "google",
    returnTo: string,
    options?: { skipRedirect?: boolean },
  ): Promise<HostedAnswer<{ url: string }>>;
  exchangeCode(code: string): Promise<HostedAnswer<HostedSession>>;
  /** The remote procedure `effective_staff_profile`: the seat the signed-in person acts in, or none. */
  readEffectiveProfile(): Promise<HostedAnswer<{ id: string; role: string } | null>>;
};
