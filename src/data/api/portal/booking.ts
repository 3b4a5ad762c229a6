// How a patient looks for a free time, books it, moves the booking and cancels it.
import type { PortalBooking, SiteColleague, SlotDay, VisitChange } from "../../records/portal.ts";
import type { DayKey, Id } from "../../records/session.ts";
import { readAnswerOrNull } from "../../requests/api-fetch.ts";
import { portalFetch, portalRequest } from "./requests.ts";

const BOOKING_PATH = "/api/portal/booking";

export class SlotSpanUnsupportedError extends Error {
  override readonly name = "SlotSpanUnsupportedError";
  readonly minutes: number;

  constructor(minutes: number) {
    super(`slot span ${minutes} outside 15..480`);
    this.minutes = minutes;
  }
}

export const isSlotSpanUnsupported = (error: unknown): boolean =>
  (error as { name?: unknown } | null | undefined)?.name === "SlotSpanUnsupportedError";

/** The times of one day, and which are taken for `minutes`. `excludeId`: a booking to be moved, whose time is free. */
export async function getBookingSlotsQ(
  dayOffset = 0,
  teamId?: Id | null,
  minutes?: number | null,
  excludeId?: Id | null,
  serviceId?: Id | null,
): Promise<SlotDay[]> {
  const query = new URLSearchParams({ dayOffset: String(dayOffset), q: "1" });
  if (teamId) query.set("team", teamId);
  if (typeof minutes === "number" && Number.isFinite(minutes)) {
    if (!Number.isInteger(minutes) || minutes < 15 || minutes > 480)
      throw new SlotSpanUnsupportedError(minutes);
    query.set("minutes", String(minutes));
  }
  if (excludeId && /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(excludeId))
    query.set("exclude", excludeId);
  if (serviceId) query.set("service", serviceId);
  return portalRequest(`/api/site/slots?${query}`);
}

export type SiteTeam = { members: SiteColleague[]; featured: unknown[] };

export async function fetchSiteTeam(signal?: AbortSignal): Promise<SiteTeam> {
  const answer = await portalRequest<Partial<SiteTeam> | null>("/api/site/team", { signal });
  const list = <Item>(field: Item[] | undefined) => (Array.isArray(field) ? field : []);
  return { members: list(answer?.members), featured: list(answer?.featured) };
}

export type PortalBookingDraft = {
  serviceId: Id;
  teamId: Id | null;
  dateKey: DayKey;
  /** "14:15". */
  time: string;
  note: string;
  /** Of the filled-in form: sent again with the same one, it is one booking. */
  clientRef: string;
};

type NotBooked =
  /** The phone had no connection, so nothing was sent. */
  | "offline"
  | "network"
  | "rate_limited"
  /** The clinic has to look at earlier bookings first. */
  | "unseen"
  | "slot_taken"
  | "past"
  | "refused"
  | "preview";

/** Without an answer ("network"), or a reason, the clinic may have the booking all the same. */
export async function createPortalBooking(
  draft: PortalBookingDraft,
): Promise<{ ok: true; booking: PortalBooking } | { ok: false; reason?: NotBooked }> {
  const wasOffline = isOffline();
  const answer = await send({ op: "create", ...draft });
  if (!answer) return { ok: false, reason: wasOffline ? "offline" : "network" };
  const { status, body } = answer;
  if (body?.error === "too_many_unseen") return { ok: false, reason: "unseen" };
  if (status === 429) return { ok: false, reason: "rate_limited" };
  if (body?.error === "preview") return { ok: false, reason: "preview" };
  if (status === 409) return { ok: false, reason: "slot_taken" };
  if (status === 410) return { ok: false, reason: "past" };
  if (status === 400) return { ok: false, reason: "refused" };
  const isBooked = status < 300 && typeof body?.id === "string" && typeof body.ref === "string";
  return isBooked ? { ok: true, booking: body } : { ok: false };
}

/** `hour` 24 is the end of the day. The clinic goes by `dateKey`, because the phone's today may be another day. */
export type PortalSlot = { dateKey: DayKey; dayOffset: number; hour: number; minute?: number };

/** "unclear": no answer came, or one of a server in trouble, so the clinic may have done it all the same. */
export async function manageBooking(
  op: VisitChange,
  reservationId: Id,
  slot?: PortalSlot,
): Promise<{ ok: true } | { ok: false; reason?: "rate_limited" | "slot_taken" | "limit" | "unclear" }> {
  const wasOffline = isOffline();
  const answer = await send({ op, reservationId, ...slot });
  if (answer ? answer.status >= 500 : !wasOffline) return { ok: false, reason: "unclear" };
  if (answer?.status === 429) return { ok: false, reason: "rate_limited" };
  if (answer && answer.status < 300 && answer.body?.ok === true) return { ok: true };
  const reason = answer?.body?.reason;
  return reason === "slot_taken" || reason === "limit" ? { ok: false, reason } : { ok: false };
}

/** What is asked then isn't sent. */
const isOffline = () => globalThis.navigator?.onLine === false;

/** Null when no answer came. */
// biome-ignore lint/suspicious/noExplicitAny: what the server sent
async function send(fields: object): Promise<{ status: number; body: any } | null> {
  try {
    const response = await portalFetch(BOOKING_PATH, { method: "POST", body: JSON.stringify(fields) });
    return { status: response.status, body: await readAnswerOrNull(response, BOOKING_PATH) };
  } catch {
    return null;
  }
}
