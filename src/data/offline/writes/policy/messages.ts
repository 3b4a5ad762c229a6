import type { CommsMessage } from "../../../records/messages.ts";
import type { Id } from "../../../records/session.ts";
import { addFirst } from "./copies.ts";
import { creates, type WriteContext } from "./entry.ts";
import { newPendingId } from "./pending-id.ts";
import { text } from "./values.ts";

type AddArgs = [draft?: Partial<CommsMessage>];

export const addComms = {
  label: ([draft]: AddArgs) => `Message · ${text(draft?.body).slice(0, 60)}`,

  async prepare([draft]: AddArgs, { scope, session }: WriteContext) {
    const message: CommsMessage = {
      id: newPendingId(),
      clinicId: scope.clinicId,
      fromId: text(session?.clinician.id),
      toId: draft?.toId ?? null,
      patientId: draft?.patientId ?? null,
      topic: draft?.topic || "general",
      body: text(draft?.body),
      bodyAr: text(draft?.body),
      urgent: Boolean(draft?.urgent),
      resolved: false,
      createdAt: new Date().toISOString(),
      audience: draft?.audience ?? "direct",
      recipients: draft?.recipients ?? [],
      ref: draft?.ref ?? "",
      replyTo: draft?.replyTo ?? null,
    };
    return { result: message, change: () => addFirst(scope, "getComms", message) };
  },

  ...creates((message: { id?: Id } | null) => message?.id),
};
