import type { CommsMessage } from "../../../records/messages.ts";
import { addFirst } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type AddArgs = [draft?: Partial<CommsMessage>];

export const addComms = {
  refAt: 0,

  label: ([draft]: AddArgs) => `Message · ${text(draft?.body).slice(0, 60)}`,

  async prepare([draft]: AddArgs, { scope, session, newId }: WriteContext) {
    const message: CommsMessage = {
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
      createdAt: new Date().toISOString(),
      audience: draft?.audience ?? "direct",
      recipients: draft?.recipients ?? [],
      ref: draft?.ref ?? "",
      replyTo: draft?.replyTo ?? null,
    };
    return { result: message, change: () => addFirst(scope, "getComms", message) };
  },

  realIdOf: (message: CommsMessage | null) => message?.id ?? null,
};
