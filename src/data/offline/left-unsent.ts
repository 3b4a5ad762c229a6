// What was never sent from this device, for the sign-in page: whoever recorded it may not be able to sign in again, and then
// only they can tell the clinic. Nothing of it names a patient.
import type { Id } from "../records/session.ts";
import { signedInPerson } from "../requests/held-session.ts";
import { scopesWithKeys } from "./device/device-key.ts";
import { attentionList } from "./device/stored-attention.ts";
import { queueListAll } from "./device/stored-queue.ts";
import { wipeEndedSession } from "./device/wipe.ts";
import type { QueuedWrite } from "./queued-write.ts";
import { type OfflineScope, scopeNamed } from "./scope.ts";
import type { WaitingWrite } from "./writes/write-policy.ts";

/** Payments and refunds are one kind of write, but nobody takes one for the other. */
export type UnsentKind = WaitingWrite | "refund";

/** One person's changes at one clinic. */
export type LeftUnsent = {
  scope: OfflineScope;
  /** Of each of them. */
  kinds: UnsentKind[];
  /** The accounts that made them, as far as they are known. */
  accounts: Id[];
};

/** Also deletes what an ended session may have left. Empty while somebody is signed in. */
export async function readLeftUnsent(): Promise<LeftUnsent[]> {
  await wipeEndedSession();
  if (signedInPerson()) return [];
  const all = (await scopesWithKeys()).map(async (name) => {
    const scope = scopeNamed(name);
    const refused = (await attentionList(scope)).filter(({ reason }) => reason !== "stuck");
    const writes = [...((await queueListAll(scope)) ?? []), ...refused].map(({ write }) => write);
    return {
      scope,
      kinds: writes.map(kindOf),
      accounts: [...new Set(writes.flatMap(({ account }) => account ?? []))],
    };
  });
  return (await Promise.all(all)).filter(({ kinds }) => kinds.length > 0);
}

function kindOf({ op, args }: QueuedWrite): UnsentKind {
  const kind = op as WaitingWrite;
  if (kind !== "invoice:createPayment") return kind;
  const payment = args[2] as { kind?: string } | undefined;
  return payment?.kind === "refund" ? "refund" : kind;
}
