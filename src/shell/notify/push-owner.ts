// A device's alerts go to the person who is signed in on it, and to nobody after he has signed out.
//
// The device notes which push token the server knows and for which session it was registered. A staff or portal page
// under another session than the noted one registers the token anew, with that person's own preferences
// (`registerForSession`); a sign-out disables the noted token and forgets the note (`releasePushDevice`). Phone tokens
// and browser subscriptions are treated alike. Nothing is pushed for a session that has ended, so a sign-out without a
// network takes effect when the sign-in service hears of it (`endLeftSessions`).
import { deviceStorage, readStoredObject, writeStoredObject } from "../../data/device-storage.ts";
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { readClaims, readHeldSession } from "../../data/requests/held-session.ts";
import type { Surface } from "../boot/language.ts";

const NOTE_KEY = "tvr_push_device";
const ANSWER_MS = 15_000;
const RELEASE_MS = 4000;

type Note = {
  /** What the server may know; it has confirmed whose it is once a session stands beside it. */
  token?: unknown;
  session?: unknown;
  /** The session that signed out here last. It lives for a moment longer, and must not register anything again. */
  left?: unknown;
};

export const readPushNote = (): Note => readStoredObject(NOTE_KEY);
export const writePushNote = (note: Note): void => void writeStoredObject(NOTE_KEY, note);

/** The next staff or portal page registers the device again. */
export const forgetPushSession = (): void => writePushNote({ ...readPushNote(), session: null });

/** What tells the present session from every other one; null while nobody is signed in. */
export function sessionOn(surface: Surface): string | null {
  if (surface === "staff") {
    const { session_id } = readClaims(readHeldSession(documentCookies)?.access_token ?? "");
    return typeof session_id === "string" ? session_id : null;
  }
  return portalUserId();
}

/** The portal's session itself is out of the pages' reach; they keep whose it is. */
export const portalUserId = (): string | null => deviceStorage.read("pp.session");

let lastAnswer: Promise<unknown> = Promise.resolve();

/**
 * Every request about this device's registration, one after another: the last word counts. Fails when the server is
 * not reached.
 */
export function askPushEndpoint(
  surface: Surface,
  method: "POST" | "PATCH",
  body: { token: string } & Record<string, unknown>,
  limit: AbortSignal = AbortSignal.timeout(ANSWER_MS),
): Promise<Response> {
  const answer = lastAnswer.then(() =>
    apiFetch(`/api/${surface}/push/register`, {
      method,
      headers: { "content-type": "application/json" },
      body: JSON.stringify(body),
      signal: limit,
    }),
  );
  lastAnswer = answer.catch(() => {});
  return answer;
}

/** The server sends nothing more to the token. */
export async function disablePushToken(surface: Surface, token: string, limit?: AbortSignal): Promise<void> {
  const { token: noted, left } = readPushNote();
  if (noted === token) writePushNote({ left });
  await askPushEndpoint(surface, "POST", { token, disable: true }, limit);
}

/** For a sign-out, while its session still lives. It neither fails nor takes long. */
export async function releasePushDevice(
  surface: Surface,
  limit: AbortSignal = AbortSignal.timeout(RELEASE_MS),
): Promise<void> {
  const { token } = readPushNote();
  // The portal knows only its patient, who may come back.
  writePushNote(surface === "staff" ? { left: sessionOn(surface) } : {});
  if (typeof token !== "string") return;
  // Past its time it must not go out at all: it would go out as the next person.
  const tooLate = new Promise<void>((resolve) => limit.addEventListener("abort", () => resolve()));
  await Promise.race([disablePushToken(surface, token, limit).catch(() => {}), tooLate]);
}
