// What the person decided when this device offered them alerts, so that they are asked only once. When the platform's
// push key changes, every subscription must be made anew, and the person is asked again.
import { deviceStorage } from "../../data/device-storage.ts";
import { WEB_PUSH_KEY } from "../../data/settings.ts";
import { textHash } from "./text-hash.ts";

const DECISIONS = ["shown", "allowed", "dismissed", "asked"] as const;
export type PushPromptDecision = (typeof DECISIONS)[number];

const DECISION = "tvr_push_prompt_decision";
const DECIDED_AT = "tvr_push_prompt_dismissed_at";
const DECIDED_UNDER = "tvr_push_prompt_key";

/** Null when the pages were built without a key. */
export const pushKeyFingerprint = (): string | null =>
  WEB_PUSH_KEY ? textHash(WEB_PUSH_KEY).toString(16).padStart(8, "0") : null;

export function recordPushPromptDecision(decision: PushPromptDecision): void {
  deviceStorage.write(DECISION, decision);
  const key = pushKeyFingerprint();
  if (key) deviceStorage.write(DECIDED_UNDER, key);
  deviceStorage.write(DECIDED_AT, String(Date.now()));
}

export function readPushPromptDecision(): PushPromptDecision | null {
  const stored = deviceStorage.read(DECISION);
  // Older versions stored only the time of a "not now".
  const decision =
    DECISIONS.find((known) => known === stored) ?? (deviceStorage.read(DECIDED_AT) ? "dismissed" : null);
  const key = pushKeyFingerprint();
  if (!decision || !key) return decision;
  const decidedUnder = deviceStorage.read(DECIDED_UNDER);
  if (decidedUnder === null) deviceStorage.write(DECIDED_UNDER, key);
  return decidedUnder === null || decidedUnder === key ? decision : null;
}
