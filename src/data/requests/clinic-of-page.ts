// The platform's operator works at one clinic after another, and may have moved on in another window. So each of their
// writes names the clinic for which it was made, and the server refuses it once they are somewhere else.
import type { Id } from "../records/session.ts";
import { isWrite } from "./api-fetch.ts";
import { documentCookies } from "./cookie-store.ts";
import { readHeldSession } from "./held-session.ts";

let clinicOfPage: Id | null = null;

/** To be called with the clinic whose data the page shows. */
export function setClinicOfPage(clinicId: Id | null): void {
  clinicOfPage = clinicId;
}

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

/** The operator's own calls, such as those that enter and leave a clinic. */
const OPERATOR_PATH = /^\/api\/staff\/superadmin\//;

/** Adds the clinic to the body of an operator's write. Files stay as they are. */
export function withClinic(path: string, init?: RequestInit): RequestInit | undefined {
  if (!clinicOfPage || !isWrite(init) || OPERATOR_PATH.test(path) || !isOperator()) return init;
  const body = init?.body ?? "{}";
  if (typeof body !== "string") return init;
  return { ...init, body: JSON.stringify({ clinicId: clinicOfPage, ...JSON.parse(body) }) };
}

const isOperator = () => readHeldSession(documentCookies)?.user.app_metadata.platform_superadmin === true;
