// What the person decided when this device offered him alerts, so that he is asked once. Under another key all
// subscriptions begin anew, and so does the question.
import { deviceStorage } from "../../data/device-storage.ts";
import { WEB_PUSH_KEY } from "../../data/settings.ts";
import { textHash } from "./text-hash.ts";

const DECISIONS = ["shown", "allowed", "dismissed", "asked"] as const;
export type PushPromptDecision = (typeof DECISIONS)[number];

const DECISION = "tvr_push_prompt_decision";
const DECIDED_AT = "tvr_push_prompt_dismissed_at";
const DECIDED_UNDER = "tvr_push_prompt_key";

/** Null without a key. */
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
  // Older versions kept only when the question was waved away.
  const decision =
    DECISIONS.find((known) => known === stored) ?? (deviceStorage.read(DECIDED_AT) ? "dismissed" : null);
  const key = pushKeyFingerprint();
  if (!decision || !key) return decision;
  const decidedUnder = deviceStorage.read(DECIDED_UNDER);
  if (decidedUnder === null) deviceStorage.write(DECIDED_UNDER, key);
  return decidedUnder === null || decidedUnder === key ? decision : null;
}
