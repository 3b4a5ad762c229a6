// What the hosted sign-in service and its client send each other.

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

export type AssuranceLevel = "aal1" | "aal2";
