/*
 * Turns a queued draft into a whole message, so that it can be shown before the clinic has taken
 * it. `answer` and `changes` use the same builder, so the caller and the `getComms` copies get one
 * id and one time. What goes into the copies also passes through `asTaken`.
 */
import type { CommsMessage } from "../../../records/messages.ts";
import { addedFirst, asTaken } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type AddArgs = [draft?: Partial<CommsMessage>];

/**
 * An empty topic becomes "general" as well, because of `||`. The fields with `??` replace null and
 * undefined only.
 */
const messageOf = ([draft]: AddArgs, { scope, session, newId, at }: WriteContext): CommsMessage => ({
  id: newId,
  clinicId: scope.clinicId,
  fromId: text(session?.clinician.id),
  toId: draft?.toId ?? null,
  patientId: draft?.patientId ?? null,
  topic: draft?.topic || "general",
  body: text(draft?.body),
  bodyAr: text(draft?.body),
  urgent: Boolean(draft?.urgent),
  resolved: false,
  createdAt: at,
  audience: draft?.audience ?? "direct",
  recipients: draft?.recipients ?? [],
  ref: draft?.ref ?? "",
  replyTo: draft?.replyTo ?? null,
});

export const addComms = {
  refAt: 0,

  label: ([draft]: AddArgs) => `Message · ${text(draft?.body).slice(0, 60)}`,

  changes: (args: AddArgs, context: WriteContext) => [
    addedFirst("getComms", asTaken(messageOf(args, context), context), ["fromId", "toId", "body"]),
  ],

  answer: messageOf,

  realIdOf: (message: CommsMessage | null) => message?.id ?? null,
};
