// Reads the clinic's logo. Every change is announced by a window event, so that the header shows it at once. The settings
// bring the code that changes it (change-clinic-logo.ts).
import { shareRead } from "../requests/shared-reads.ts";
import { staffFetch } from "../requests/staff-fetch.ts";

/** `detail.url` is the new logo's address, null when there is none. */
export const CLINIC_LOGO_EVENT = "dc-clinic-logo-changed";

export const LOGO_PATH = "/api/staff/clinic-logo";

/** Null when there is no logo, undefined when the server could not be asked. */
export const fetchClinicLogoUrl = (): Promise<string | null | undefined> =>
  shareRead(LOGO_PATH, readLogoUrl).catch(() => undefined);

/** For changes that are made elsewhere. When the server can't be asked, the logo that shows stays. */
export const announceStoredLogo = (): Promise<void> => readLogoUrl().then(announceLogo, () => {});

async function readLogoUrl(): Promise<string | null> {
  const response = await staffFetch(LOGO_PATH, { cache: "no-store" });
  if (!response.ok) throw new Error(`${LOGO_PATH} → ${response.status}`);
  return logoUrlOf(await response.json());
}

export function logoUrlOf(answer: { logoUrl?: unknown } | null): string | null {
  return typeof answer?.logoUrl === "string" ? answer.logoUrl : null;
}

export function announceLogo(url: string | null): void {
  window.dispatchEvent(new CustomEvent(CLINIC_LOGO_EVENT, { detail: { url } }));
}
