// Whether bookings from the clinic's web site wait for staff, or are booked at once.
import { staffFetch } from "../requests/staff-fetch.ts";
import { normalizeWebsiteBookingMode, type WebsiteBookingMode } from "../tables/reservation-status.ts";

const PATH = "/api/staff/booking-mode";

/** Null when the server does not say. */
export async function readBookingMode(): Promise<WebsiteBookingMode | null> {
  try {
    const response = await staffFetch(PATH, { cache: "no-store" });
    return response.ok ? await modeIn(response) : null;
  } catch {
    return null;
  }
}

/** `status` is null when the request got no answer. */
export async function writeBookingMode(
  mode: WebsiteBookingMode,
): Promise<{ ok: true; mode: WebsiteBookingMode } | { ok: false; status: number | null }> {
  try {
    const response = await staffFetch(PATH, {
      method: "PATCH",
      headers: { "content-type": "application/json" },
      cache: "no-store",
      body: JSON.stringify({ mode }),
    });
    const stored = response.ok ? await modeIn(response) : null;
    return stored ? { ok: true, mode: stored } : { ok: false, status: response.status };
  } catch {
    return { ok: false, status: null };
  }
}

async function modeIn(response: Response): Promise<WebsiteBookingMode | null> {
  const said: unknown = (await response.json().catch(() => null))?.mode;
  const mode = normalizeWebsiteBookingMode(said);
  return mode === said ? mode : null;
}
