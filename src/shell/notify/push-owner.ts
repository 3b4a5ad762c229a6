// A device's alerts go to the person who is signed in on it, and to nobody after he has signed out.
//
// The device notes which push token the server knows and for which session it was registered. A staff or portal page
// under another session than the noted one registers the token anew, with that person's own preferences
// (`registerForSession`); a sign-out disables the noted token and forgets the note (`releasePushDevice`). Phone tokens
// and browser subscriptions are treated alike.
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { readClaims, readHeldSession } from "../../data/requests/held-session.ts";
import type { Surface } from "../boot/language.ts";
import { readStoredObject, writeStoredObject } from "./stored-object.ts";

const NOTE_KEY = "tvr_push_device";
const RELEASE_MS = 4000;

/** Without a session the server may know the token, but has not confirmed whose it is. */
type Note = { token?: unknown; session?: unknown };

export const readPushNote = (): Note => readStoredObject(NOTE_KEY);
export const writePushNote = (note: Note): void => writeStoredObject(NOTE_KEY, note);

/** What tells the present session from every other one; null while nobody is signed in. */
export function sessionOn(surface: Surface): string | null {
  if (surface === "staff") {
    const { session_id } = readClaims(readHeldSession(documentCookies)?.access_token ?? "");
    return typeof session_id === "string" ? session_id : null;
  }
  return portalUserId();
}

/** The portal's session itself is out of the pages' reach; they keep whose it is. */
export function portalUserId(): string | null {
  try {
    return localStorage.getItem("pp.session");
  } catch {
    return null;
  }
}

/** Every request about this device's registration. Fails when the server is not reached. */
export function askPushEndpoint(
  surface: Surface,
  method: "POST" | "PATCH",
  body: { token: string } & Record<string, unknown>,
  options?: RequestInit,
): Promise<Response> {
  return apiFetch(`/api/${surface}/push/register`, {
    ...options,
    method,
    headers: { "content-type": "application/json" },
    body: JSON.stringify(body),
  });
}

/** The server sends nothing more to the token. */
export async function disablePushToken(
  surface: Surface,
  token: string,
  options?: RequestInit,
): Promise<void> {
  if (readPushNote().token === token) writePushNote({});
  await askPushEndpoint(surface, "POST", { token, disable: true }, options);
}

/** For a sign-out, while its session still lives. It neither fails nor takes long. */
export async function releasePushDevice(surface: Surface): Promise<void> {
  const { token } = readPushNote();
  if (typeof token !== "string") return;
  try {
    await disablePushToken(surface, token, { keepalive: true, signal: AbortSignal.timeout(RELEASE_MS) });
  } catch {
    // the next person's registration takes the token over
  }
}
