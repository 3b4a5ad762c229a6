// The clinic's answer to a request from the web site. Without a network it waits on this device.
import { useState } from "react";
import { approveRequestDurable, declineRequestDurable } from "../../../data/clinic-data/durable-writes.ts";
import { OfflineStoreUnavailableError } from "../../../data/offline/writes/write-through.ts";
import type { Id } from "../../../data/records/session.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { type Refusal, refusalOf, WHY_REFUSED } from "../../workspace/why-refused.ts";
import { wordsOfRefusal } from "../../workspace/words-of-refusal.ts";
import { useBoard } from "../board.ts";
import { cleanReason } from "../use-booking-writes.ts";

type Decision = "approve" | "decline";

/** The request still waits for an answer, and its card says why it can't be accepted like this. */
export const isObstacle = (refusal: Refusal | null): boolean =>
  refusal === "taken" || refusal === "past" || refusal === "notAtWork";

export function useDecision(id: Id) {
  const { lang, t, showToast, showFailure } = useStaff();
  const { write, relist } = useBoard();
  const isHere = useIsHere();
  const [busy, setBusy] = useState<Decision | null>(null);
  /** Of the last decision. The card tells some of them itself. */
  const [refusal, setRefusal] = useState<Refusal | null>(null);
  const done = { approve: t.resApproved, decline: t.resDeclined };
  /** Without a network. */
  const kept = { approve: t.resApproveQueued, decline: t.resDeclineQueued };

  /** Answers whether the clinic has the decision, or will get it from this device. */
  async function decide(decision: Decision, typedReason = ""): Promise<boolean> {
    if (busy) return false;
    setBusy(decision);
    setRefusal(null);
    try {
      const { reservation } = await (decision === "approve"
        ? approveRequestDurable(id, refusal === "notAtWork")
        : declineRequestDurable(id, cleanReason(typedReason)));
      // Whoever has left the book finds it as the clinic has it.
      if (reservation && isHere.current) await write(id, reservation, async () => reservation);
      const isTakenBack = decision === "decline" && reservation?.canceledByPatient;
      if (isTakenBack) showToast(WHY_REFUSED[lang].takenBack);
      else showToast(reservation ? done[decision] : kept[decision]);
      return true;
    } catch (error) {
      const why = refusalOf(`booking:${decision}`, error);
      setRefusal(why);
      const isOnCard = isHere.current && isObstacle(why);
      const otherwise = error instanceof OfflineStoreUnavailableError ? t.resUnreachable : t.resReverted;
      if (!isOnCard) showFailure((why && WHY_REFUSED[lang][why]) || wordsOfRefusal(error, lang) || otherwise);
      void relist();
      return false;
    } finally {
      setBusy(null);
    }
  }

  return {
    busy,
    refusal,
    approve: () => decide("approve"),
    decline: (typedReason: string) => decide("decline", typedReason),
  };
}
