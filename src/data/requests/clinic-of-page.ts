// The platform's operator works at one clinic after another, and may have moved on in another window. So each of their
// requests names the clinic that the page shows. Once they are somewhere else, the server refuses it: the page gets no record
// of another clinic, and writes nothing there.
import type { Id, StaffSession } from "../records/session.ts";
import { documentCookies } from "./cookie-store.ts";
import { readHeldSession } from "./held-session.ts";

let clinicOfPage: Id | null = null;

/** To be called with the clinic whose data the page shows. */
export function setClinicOfPage(clinicId: Id | null): void {
  clinicOfPage = clinicId;
}

/** Whether the page shows another clinic than this one, where the person works now. It is to be loaded anew then. */
export const isPageOfOther = (clinicId: Id): boolean => clinicOfPage !== null && clinicOfPage !== clinicId;

/** For a write that has waited. Counts for the request that `send` begins before its first `await`. */
export function atClinic<Answer>(clinicId: Id, send: () => Answer): Answer {
  const shown = clinicOfPage;
  clinicOfPage = clinicId;
  try {
    return send();
  } finally {
    clinicOfPage = shown;
  }
}

/** The session tells where the operator is now, and the calls of their console belong to no clinic. */
const OF_CLINIC = /^\/api\/staff\/(?!session$|superadmin\/)/;

/** The path of an operator's request, with the clinic in its query. Other addresses stay as they are. */
export function withClinic(path: string): string {
  if (!clinicOfPage || !OF_CLINIC.test(path) || !isOperator()) return path;
  return `${path}${path.includes("?") ? "&" : "?"}clinicId=${encodeURIComponent(clinicOfPage)}`;
}

/** Whether the signed-in person is the platform's operator, also while they are in a clinic's seat. */
export const isOperator = (): boolean =>
  readHeldSession(documentCookies)?.user.app_metadata.platform_superadmin === true;

/** Whether the operator is in somebody's seat. The account that they are signed in with isn't that person's. */
export const isVisit = ({ isPlatformSuper }: Pick<StaffSession, "isPlatformSuper">): boolean =>
  isOperator() && !isPlatformSuper;
