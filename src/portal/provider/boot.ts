// What the portal finds out before it shows anything: whose address this is, who is signed in, and whether the
// platform's operator is looking at it in a patient's name.
import type { PatientPortalData } from "../../data/api/portal/portal-data.ts";
import { deviceStorage } from "../../data/device-storage.ts";
import type { ClinicBrand, PortalUser } from "../../data/records/portal.ts";
import { apiFetch, isApiNetworkError } from "../../data/requests/api-fetch.ts";
import { forgetPreview, isPreviewing } from "../../data/requests/portal-preview.ts";
import type { Lang } from "../../shell/boot/language.ts";
import { loadTexts } from "../dictionary/dictionary.ts";
import { englishEnabled } from "../portal-context.ts";

/** The id of the patient who signed in on this device. The session itself is a cookie that pages can't read. */
export const SESSION_KEY = "pp.session";

export type Boot = {
  isPreview: boolean;
  /** Null when it couldn't be read. */
  brand: ClinicBrand | null;
  /** The brand is missing because no answer came. */
  isOffline: boolean;
  user: PortalUser | null;
};

/** Fetches the screens' texts too. A clinic without English needs the Arabic ones. */
export async function bootPortal(db: PatientPortalData, lang: Lang): Promise<Boot> {
  const id = deviceStorage.read(SESSION_KEY);
  const texts = loadTexts(lang);
  const isPreview = isPreviewing();
  const [{ brand, isOffline }, stored] = await Promise.all([readBrand(db), readStoredUser(db, id)]);
  const user = stored ?? (isPreview ? await readPreviewedUser() : null);
  await (englishEnabled(brand) ? texts : loadTexts("ar"));
  // In another window somebody has signed out meanwhile, or in. Or a preview has begun or ended.
  if (deviceStorage.read(SESSION_KEY) !== id || isPreviewing() !== isPreview) return bootPortal(db, lang);
  return { isPreview, brand, isOffline, user };
}

async function readBrand(db: PatientPortalData): Promise<Pick<Boot, "brand" | "isOffline">> {
  try {
    return { brand: await db.getClinicBrand(), isOffline: false };
  } catch (error) {
    return { brand: null, isOffline: isApiNetworkError(error) };
  }
}

const ifActive = (user: PortalUser | null) => (user?.status === "active" ? user : null);

async function readStoredUser(db: PatientPortalData, id: string | null): Promise<PortalUser | null> {
  return id ? ifActive(await db.getUser(id).catch(() => null)) : null;
}

async function readPreviewedUser(): Promise<PortalUser | null> {
  try {
    const response = await apiFetch("/api/portal/me", { cache: "no-store" });
    // The switch was ended elsewhere. The device's own patient counts again.
    if (response.status === 401) forgetPreview();
    return response.ok ? ifActive(await response.json()) : null;
  } catch {
    return null;
  }
}
