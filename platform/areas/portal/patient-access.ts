// Which patient is asking. Patients have a session cookie of their own. Bearer tokens belong to staff and open nothing
// here.
import type { Hono } from "hono";
import { parse, serialize } from "hono/utils/cookie";
import type { PortalUser } from "../../../src/data/records/portal.ts";
import { clientNetwork } from "../../core/client-address.ts";
import { refuseForeignWrite } from "../../core/origins.ts";
import type { Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import { MAX_FIELDS_BYTES } from "../../core/request-body.ts";
import { routesFor } from "../../core/route.ts";
import type { OpenSwitch } from "../../identity/operator.ts";
import { digest, newSecret } from "../../identity/tokens.ts";
import { portalUsers } from "./accounts.ts";

export type PatientAsking = {
  clinicId: string;
  patientId: string;
  user: PortalUser;
  sessionId: string;
  /** It is the platform's operator, who only looks. */
  isPreview: boolean;
  /** From where they ask. */
  network: string;
};

export const portalRoutes = (app: Hono, platform: Platform) =>
  routesFor(app, platform, (request) => whoOfPatients(platform, request), { maxBytes: MAX_FIELDS_BYTES });

/** For people who aren't signed in. */
export const strangersRoutes = (app: Hono, platform: Platform) =>
  routesFor(app, platform, (request) => {
    refuseForeignWrite(platform.settings, request);
    return { network: clientNetwork(platform, request) };
  });

const COOKIE = "portal-session";
const LIVES_DAYS = 30;

/** Answers the cookie that signs this account in to the portal. A preview ends with the operator's switch. */
export function startPortalSession(
  { store, clock }: Platform,
  url: URL,
  portalUserId: string,
  preview?: Pick<OpenSwitch, "id" | "expiresAt">,
): string {
  const secret = newSecret();
  const startedAt = clock.iso();
  const expiresAt = preview?.expiresAt ?? new Date(clock.now() + LIVES_DAYS * 24 * 60 * 60_000).toISOString();
  store.run("delete from portalSessions where expiresAt <= ?", startedAt);
  const session = { tokenHash: digest(secret), portalUserId, startedAt, expiresAt, switchId: preview?.id };
  store.insert("portalSessions", session);
  return cookie(url, secret, Math.ceil((Date.parse(expiresAt) - clock.now()) / 1000));
}

export const isPreviewSession = ({ store }: Platform, headers: Headers): boolean =>
  store.get(
    "select 1 from portalSessions where tokenHash = ? and switchId is not null",
    digest(secretOf(headers)),
  ) !== undefined;

/** Answers the cookie that deletes the session's. */
export function endPortalSession({ store }: Platform, url: URL, headers: Headers): string {
  store.run("delete from portalSessions where tokenHash = ?", digest(secretOf(headers)));
  return cookie(url, "", 0);
}

function whoOfPatients(platform: Platform, request: Request): PatientAsking {
  refuseForeignWrite(platform.settings, request);
  const found = findSession(platform, request);
  if (!found) throw new Refusal(401, "unauthorized");
  if (found.isPreview && request.method !== "GET") throw new Refusal(403, "preview");
  return { ...found, patientId: found.user.patientId, network: clientNetwork(platform, request) };
}

/** Of the patient who is signed in here. Their clinic may not be the one of this address. */
export const clinicOfPatient = (platform: Platform, request: Request): string | undefined =>
  findSession(platform, request)?.clinicId;

function findSession({ store, clock }: Platform, { headers }: Request) {
  const secret = secretOf(headers);
  if (!secret || headers.get("authorization") !== null) return undefined;
  const sessionId = digest(secret);
  const found = store.get<PortalUser & { clinicId: string; switchId: string | null }>(
    `select ${portalUsers.columns}, portalUsers.clinicId, switchId from portalSessions
       join portalUsers on portalUsers.id = portalUserId join patients on patients.id = patientId
       where tokenHash = ? and expiresAt > ? and status = 'active'
         and portalUsers.archivedAt is null and patients.archivedAt is null
         and (switchId is null or switchId in (select id from operatorSwitches where closedAt is null))`,
    sessionId,
    clock.iso(),
  );
  if (!found) return undefined;
  const { clinicId, switchId, ...user } = found;
  return { clinicId, user, sessionId, isPreview: switchId !== null };
}

const secretOf = (headers: Headers): string => parse(headers.get("cookie") ?? "", COOKIE)[COOKIE] ?? "";

function cookie({ protocol, hostname }: URL, value: string, maxAge: number): string {
  // Some browsers refuse secure cookies from this machine, because it sends them without encryption.
  const isHere = protocol === "http:" && /^((.+\.)?localhost|127\.[\d.]+|\[::1\])$/.test(hostname);
  return serialize(COOKIE, value, { path: "/", httpOnly: true, sameSite: "Lax", secure: !isHere, maxAge });
}
