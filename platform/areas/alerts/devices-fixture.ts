// For tests: phones that get pushes, and what was sent to them.
import type { NotifyDetailLevel, PushKind } from "../../../src/data/tables/notify-detail.ts";
import type { Ask } from "../../clinic-fixture.ts";
import { readOutbox } from "../../core/outbox.ts";
import type { Platform } from "../../core/platform.ts";

/** Registers a phone of the person who asks. It shows `detail` of an alert. */
export async function putPhone(
  ask: Ask,
  surface: "staff" | "portal",
  token: string,
  detail: NotifyDetailLevel = "full",
): Promise<void> {
  const phone = { token, platform: "android", prefs: {}, detail };
  const { status } = await ask("POST", `/api/${surface}/push/register`, phone);
  if (status !== 200) throw new Error(`${token} was not registered: ${status}`);
}

export type SentPush = {
  token: string;
  notification: { title: string; body: string };
  data: { title: string; body: string; kind: PushKind; url: string; tag: string; silent?: true };
};

export const sentPushes = (platform: Platform): SentPush[] =>
  readOutbox(platform).flatMap(({ kind, content }) => (kind === "push" ? (content as SentPush) : []));
