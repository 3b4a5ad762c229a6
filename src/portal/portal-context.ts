// What every portal screen knows: language and texts, the clinic, and who is signed in. `PortalProvider` gives it.
import { createContext, type ReactNode, use } from "react";
import type { PatientPortalData, PortalSignIn } from "../data/api/portal/portal-data.ts";
import type { ClinicBrand, PortalUser } from "../data/records/portal.ts";
import type { Lang } from "../shell/boot/language.ts";
import type { PortalTexts } from "./dictionary/en.ts";

export type PortalContextValue = {
  lang: Lang;
  isAr: boolean;
  /** Does nothing at a clinic that offers no English. */
  toggleLang: () => void;
  t: PortalTexts;
  db: PatientPortalData;
  /** Null while it is being read, and when it can't be. */
  brand: ClinicBrand | null;
  sessionUser: PortalUser | null;
  /** What the sign-in says after the clinic has ended the session. */
  ended?: ReactNode;
  /** It is the platform's operator who looks at the patient's portal. Nothing they do changes clinic, patient or device. */
  isPreview: boolean;
  /** Clinic and patient are known, or can't be. */
  loaded: boolean;
  signIn: (username: string, phone: string) => Promise<PortalSignIn>;
  requestPasswordChange: PatientPortalData["requestPasswordChange"];
  getPasswordRequestStatus: PatientPortalData["getPasswordRequestStatus"];
  /** Answers whether the platform has ended the session. Whoever calls it leads to another page. */
  logout: (scope?: "local") => Promise<boolean>;
  /** Whether a new patient is still to be greeted, once. Nothing sets it yet. */
  pendingWelcome: boolean;
  consumeWelcome: () => void;
  /** Opened on the platform's own address, not on a clinic's. */
  platformDoor: boolean;
};

export const PortalContext = createContext<PortalContextValue | null>(null);

export function usePortal(): PortalContextValue {
  const value = use(PortalContext);
  if (!value) throw new Error("usePortal must be used inside <PortalProvider>");
  return value;
}

export const englishEnabled = (brand: ClinicBrand | null): boolean => brand?.enDisabled !== true;
