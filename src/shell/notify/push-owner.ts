// A device gets the alerts of the person who is signed in on it, and none after they have signed out.
//
// The device keeps a note: which push token the server knows, and for which session it was registered. When a staff or
// portal page opens under another session, the token is registered anew, with that person's preferences
// (`registerForSession`). The exception is a browser that has the staff's alerts: patients sign in on it too, in a second
// tab, and get theirs there only when they turn them on (`mayHaveBrowser`), until the next staff page. A sign-out disables
// the token and deletes the note (`releasePushDevice`). Phone tokens and browser subscriptions are treated alike. The
// server pushes nothing for a session that has ended, so a sign-out without a network takes effect when the sign-in
// service hears of it (`endLeftSessions`). A patient's session that has merely run out leaves the device its alerts.
import { deviceStorage, readStoredObject, writeStoredObject } from "../../data/device-storage.ts";
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { heldSessionId } from "../../data/requests/held-session.ts";
import type { Surface } from "../boot/language.ts";
import { endAlerts } from "./shown-alerts.ts";

const NOTE_KEY = "tvr_push_device";
const ANSWER_MS = 15_000;
const RELEASE_MS = 4000;

type Note = {
  /** The token that was sent to the server. Without `session` the server has not confirmed it yet. */
  token?: unknown;
  session?: unknown;
  /** For whom it was registered last. */
  surface?: unknown;
  /** The session that signed out here last. It still works for a moment, and must not register the device again. */
  left?: unknown;
};

export const readPushNote = (): Note => readStoredObject(NOTE_KEY);
export const writePushNote = (note: Note): void => void writeStoredObject(NOTE_KEY, note);

/**
 * The next staff or portal page registers the device again. Call it when a patient signs in: pages can't tell their new
 * session from the previous one.
 */
export const forgetPushSession = (): void => writePushNote({ ...readPushNote(), session: null });

/** Whether this browser's alerts may be theirs without another question. Those that nobody has are the staff's first. */
export function mayHaveBrowser(surface: Surface): boolean {
  const holder = readPushNote().surface ?? (sessionOn("staff") ? "staff" : "portal");
  return surface === "staff" || holder === "portal";
}

/** An id of the present session; null while nobody is signed in. */
export function sessionOn(surface: Surface): string | null {
  return surface === "staff" ? heldSessionId() : portalUserId();
}

/** Pages can't read the portal's session itself, so they store the id of its patient. */
export const portalUserId = (): string | null => deviceStorage.read("pp.session");

let lastAnswer: Promise<unknown> = Promise.resolve();

/**
 * Sends every request about this device's registration, one after another, so that the latest one counts. Fails when
 * the server can't be reached.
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

/** Asks the server to send nothing more to the token. */
export async function disablePushToken(surface: Surface, token: string, limit?: AbortSignal): Promise<void> {
  const { token: noted, left } = readPushNote();
  if (noted === token) writePushNote({ left });
  await askPushEndpoint(surface, "POST", { token, disable: true }, limit);
}

/**
 * Takes the person's alerts off the device, and lets it get no more. Call it during a sign-out, while the session still works.
 * It neither fails nor takes long.
 */
export async function releasePushDevice(
  surface: Surface,
  limit: AbortSignal = AbortSignal.timeout(RELEASE_MS),
): Promise<void> {
  // After its time limit the request must not be sent at all: it would be sent with the next person's session.
  const tooLate = new Promise<void>((resolve) => limit.addEventListener("abort", () => resolve()));
  const steps = [disableOwnToken(surface, limit), endAlerts(surface)];
  await Promise.race([Promise.allSettled(steps), tooLate]);
}

async function disableOwnToken(surface: Surface, limit: AbortSignal): Promise<void> {
  if (!mayHaveBrowser(surface)) return;
  const { token, surface: holder } = readPushNote();
  // On the portal a session is known only by its patient, who may sign in again.
  writePushNote(surface === "staff" ? { left: sessionOn(surface), surface: holder } : {});
  if (typeof token === "string") await disablePushToken(surface, token, limit);
}
