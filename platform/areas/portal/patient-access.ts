// Which patient is asking. Patients have a session cookie of their own. Bearer tokens belong to staff and open nothing
// here.
import type { Hono } from "hono";
import { parse, serialize } from "hono/utils/cookie";
import type { PortalUser } from "../../../src/data/records/portal.ts";
import { needSecureCookies } from "../../../src/data/requests/secure-cookies.ts";
import { clientNetwork } from "../../core/client-address.ts";
import { refuseForeignWrite } from "../../core/origins.ts";
import type { Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import { MAX_FIELDS_BYTES } from "../../core/request-body.ts";
import { routesFor } from "../../core/route.ts";
import { newSecret, textDigest } from "../../identity/tokens.ts";
import { portalUsers } from "./accounts.ts";
import { opensUntil, prolongSession } from "./session-lifetime.ts";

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
  routesFor(app, platform, (request) => whoOfPatients(platform, request), MAX_FIELDS_BYTES);

/** For people who aren't signed in. */
export const strangersRoutes = (app: Hono, platform: Platform) =>
  routesFor(app, platform, (request) => {
    refuseForeignWrite(platform.settings, request);
    return { network: clientNetwork(platform, request) };
  });

const COOKIE = "portal-session";
/**
 * While an operator looks at the portal, whoever is signed in on the same device stays so: a preview has a cookie of its own.
 * It counts as long as the mark is there, which the portal's pages can read and delete.
 */
const PREVIEW_COOKIE = "portal-preview";
const PREVIEW_MARK = "pp-impersonating";
/** As long as browsers keep one. It is set once, and the platform knows when the session ends. */
const COOKIE_SECONDS = 400 * 24 * 60 * 60;

/**
 * Answers the cookie that signs this account in to the portal. Another patient who was signed in on this device gets no more
 * alerts here. The same one goes on getting them, even if the device can't be registered anew.
 */
export function startPortalSession(
  platform: Platform,
  url: URL,
  headers: Headers,
  portalUserId: string,
): string {
  const secret = storeSession(platform, { portalUserId, expiresAt: opensUntil(platform) });
  const before = cookiesOf(headers)[COOKIE] ?? "";
  platform.store.run(
    "update pushDevices set sessionId = ? where sessionId = ? and accountId = ?",
    textDigest(secret),
    textDigest(before),
    portalUserId,
  );
  endSession(platform, before);
  return cookie(url, COOKIE, secret, COOKIE_SECONDS);
}

/** Answers the cookies of a look at this account's portal. It ends with the operator's switch, and with their session. */
export function startPreview(platform: Platform, url: URL, look: Required<PortalSession>): string[] {
  const secret = storeSession(platform, look);
  const seconds = Math.ceil((Date.parse(look.expiresAt) - platform.clock.now()) / 1000);
  return [cookie(url, PREVIEW_COOKIE, secret, seconds), previewMark("1", seconds)];
}

type PortalSession = {
  portalUserId: string;
  expiresAt: string;
  /** Of the operator who looks: their switch, and their own session. */
  switchId?: string;
  operatorSession?: string;
};

function storeSession({ store, clock }: Platform, session: PortalSession): string {
  const secret = newSecret();
  store.insert("portalSessions", { tokenHash: textDigest(secret), startedAt: clock.iso(), ...session });
  return secret;
}

/** Ends the session that counts, and answers the cookies that take it away. */
export function endPortalSession(platform: Platform, url: URL, headers: Headers): string[] {
  endSession(platform, secretOf(headers));
  return isPreviewing(headers) ? endPreview(url, headers) : [cookie(url, COOKIE, "", 0)];
}

const endSession = ({ store }: Platform, secret: string) =>
  store.run("delete from portalSessions where tokenHash = ?", textDigest(secret));

/** Answers the cookies that end a preview in this browser; none where there is no preview. */
export const endPreview = (url: URL, headers: Headers): string[] =>
  PREVIEW_COOKIE in cookiesOf(headers) ? [cookie(url, PREVIEW_COOKIE, "", 0), previewMark("", 0)] : [];

function whoOfPatients(platform: Platform, request: Request): PatientAsking {
  refuseForeignWrite(platform.settings, request);
  const found = findSession(platform, request);
  if (!found) throw new Refusal(401, "unauthorized");
  const { expiresAt, ...session } = found;
  if (!session.isPreview) prolongSession(platform, session.sessionId, expiresAt);
  return { ...session, patientId: session.user.patientId, network: clientNetwork(platform, request) };
}

/** Of the patient who is signed in here. Their clinic may not be the one of this address. */
export const clinicOfPatient = (platform: Platform, request: Request): string | undefined =>
  findSession(platform, request)?.clinicId;

/** Refuses whatever an operator who only looks would change, also on the public site. */
function findSession({ store, clock }: Platform, { headers, method }: Request) {
  const secret = secretOf(headers);
  if (!secret || headers.get("authorization") !== null) return undefined;
  const sessionId = textDigest(secret);
  const found = store.get<PortalUser & { clinicId: string; switchId: string | null; expiresAt: string }>(
    `select ${portalUsers.columns}, portalUsers.clinicId, switchId, expiresAt from portalSessions
       join portalUsers on portalUsers.id = portalUserId join patients on patients.id = patientId
       where tokenHash = ? and expiresAt > ? and status = 'active'
         and portalUsers.archivedAt is null and patients.archivedAt is null
         and (switchId is null or (
           switchId in (select id from operatorSwitches where closedAt is null)
           and operatorSession in (select id from hostedSessions)))`,
    sessionId,
    clock.iso(),
  );
  if (!found) return undefined;
  const { clinicId, switchId, expiresAt, ...user } = found;
  const isPreview = switchId !== null;
  if (isPreview && method !== "GET") throw new Refusal(403, "preview");
  return { clinicId, user, sessionId, isPreview, expiresAt };
}

export const answerWithCookies = (answer: object, cookies: string[]): Response =>
  Response.json(answer, { headers: cookies.map((cookie) => ["set-cookie", cookie]) });

const cookiesOf = (headers: Headers) => parse(headers.get("cookie") ?? "");
const isPreviewing = (headers: Headers): boolean => cookiesOf(headers)[PREVIEW_MARK] === "1";
const secretOf = (headers: Headers): string =>
  cookiesOf(headers)[isPreviewing(headers) ? PREVIEW_COOKIE : COOKIE] ?? "";

const previewMark = (value: string, maxAge: number) =>
  serialize(PREVIEW_MARK, value, { path: "/", sameSite: "Lax", maxAge });

const cookie = (url: URL, name: string, value: string, maxAge: number) =>
  serialize(name, value, {
    path: "/",
    httpOnly: true,
    sameSite: "Lax",
    secure: needSecureCookies(url),
    maxAge,
  });
