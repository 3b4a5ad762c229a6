// What the portal finds out before it shows anything: whose address this is, who is signed in, and whether the
// platform's operator is looking at it in a patient's name.
import type { ReactNode } from "react";
import type { PatientPortalData } from "../../data/api/portal/portal-data.ts";
import { isRateLimited, PortalApiError } from "../../data/api/portal/requests.ts";
import { deviceStorage } from "../../data/device-storage.ts";
import type { ClinicBrand, PortalUser } from "../../data/records/portal.ts";
import { apiFetch, isApiNetworkError } from "../../data/requests/api-fetch.ts";
import { forgetPreview, isPreviewing } from "../../data/requests/portal-preview.ts";
import type { Lang } from "../../shell/boot/language.ts";
import { loadTexts } from "../dictionary/dictionary.ts";
import { englishEnabled } from "../portal-context.ts";
import { isOfflineAfter } from "./offline.ts";

/** The id of the patient who signed in on this device. The session itself is a cookie that pages can't read. */
export const SESSION_KEY = "pp.session";

export type Boot = {
  isPreview: boolean;
  /** Null when it couldn't be read. */
  brand: ClinicBrand | null;
  /** Null when nobody is signed in, and when it couldn't be read who is. */
  user: PortalUser | null;
  /** Why one of the two couldn't be read. */
  failure: Failure | null;
  /** For the sign-in, when the clinic has ended the session. */
  ended?: ReactNode;
};

export const NO_ANSWER: Boot = { isPreview: false, brand: null, user: null, failure: "trouble" };

/** "refused": the platform knows no clinic at this address. "trouble": it gave no clear answer. */
type Failure = "offline" | "refused" | "trouble";

/** Fetches the screens' texts too. A clinic without English needs the Arabic ones. */
export async function bootPortal(db: PatientPortalData, lang: Lang): Promise<Boot> {
  const askedAt = Date.now();
  const id = deviceStorage.read(SESSION_KEY);
  const texts = loadTexts(lang);
  const isPreview = isPreviewing();
  const [clinic, patient] = await Promise.all([readBrand(db), readUser(db, id, isPreview)]);
  const unanswered = isOfflineAfter(Date.now() - askedAt) ? "offline" : "trouble";
  const { brand } = clinic;
  const hasTexts = await (englishEnabled(brand) ? texts : loadTexts("ar"));
  // In another window somebody has signed out meanwhile, or in. Or a preview has begun or ended.
  if (deviceStorage.read(SESSION_KEY) !== id || isPreviewing() !== isPreview) return bootPortal(db, lang);
  if (!id && !isPreview && patient.user) deviceStorage.write(SESSION_KEY, patient.user.id);
  const failure = clinic.failure ?? patient.failure ?? (hasTexts ? null : "offline");
  return { isPreview, brand, user: patient.user, failure: failure === "offline" ? unanswered : failure };
}

async function readBrand(db: PatientPortalData): Promise<Pick<Boot, "brand" | "failure">> {
  try {
    return { brand: await db.getClinicBrand(), failure: null };
  } catch (error) {
    return { brand: null, failure: failureOf(error) };
  }
}

async function readUser(
  db: PatientPortalData,
  id: string | null,
  isPreview: boolean,
): Promise<Pick<Boot, "user" | "failure">> {
  // When nobody has opened the portal for a week, Safari empties its storage. The session's cookie stays.
  if (!id && !isPreview) return { user: ifActive(await db.getUser(null).catch(() => null)), failure: null };
  try {
    const stored = id ? ifActive(await db.getUser(id)) : null;
    return { user: stored ?? (isPreview ? await readPreviewedUser() : null), failure: null };
  } catch (error) {
    // They may still be signed in. A session that has ended is an answer, and no failure.
    return { user: null, failure: isApiNetworkError(error) ? "offline" : "trouble" };
  }
}

function failureOf(error: unknown): Failure {
  if (isApiNetworkError(error)) return "offline";
  const isRefused = error instanceof PortalApiError && error.status < 500 && !isRateLimited(error);
  return isRefused ? "refused" : "trouble";
}

const ifActive = (user: PortalUser | null) => (user?.status === "active" ? user : null);

async function readPreviewedUser(): Promise<PortalUser | null> {
  const response = await apiFetch("/api/portal/me", { cache: "no-store" });
  // The switch was ended elsewhere. The device's own patient counts again.
  if (response.status === 401) forgetPreview();
  if (!response.ok) throw new PortalApiError("/api/portal/me", response);
  return ifActive(await response.json());
}
