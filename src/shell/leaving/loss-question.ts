// The question before something is lost with the page, because somebody presses for what loads or ends it.
import { findLosses } from "../../data/page-losses.ts";
import { signedInPerson } from "../../data/requests/held-session.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { getDeviceStore } from "../auth/device-store.ts";
import { mayLeave } from "./leave-question.ts";

const SENDING_MS = 5000;

/** True when the person says that it may go. What is being saved gets a moment for it first. */
export async function askAboutLosses(way: "reload" | "goOn" | "signOut"): Promise<boolean> {
  await withinTime(Promise.resolve(getDeviceStore()?.drain()), SENDING_MS).catch(() => {});
  await formsClosed();
  const losses = findLosses();
  // After a lost session the page shows the sign-in. Whoever stands there isn't told in whose file something is.
  return mayLeave(way, { losses: signedInPerson() ? losses : losses.map(({ what }) => ({ what })) });
}

const holdsText = (): boolean => findLosses().some(({ what }) => what === "text");

/** A form closes a few frames after the clinic has saved what it sent. Until then it counts as unsaved. */
export async function formsClosed(): Promise<void> {
  for (let frames = 0; frames < 10 && holdsText(); frames++) await new Promise(requestAnimationFrame);
}
