// The clinic's answer to a request from the web site. Without a network it waits on this device.
import { useState } from "react";
import { refusalReasonOf } from "../../data/api/booking-decisions.ts";
import { approveRequestDurable, declineRequestDurable } from "../../data/clinic-data/durable-writes.ts";
import { OfflineStoreUnavailableError } from "../../data/offline/writes/write-through.ts";
import type { Id } from "../../data/records/session.ts";
import { statusOf } from "../../data/requests/request-errors.ts";
import { useIsHere } from "../../kit/use-is-here.ts";
import { wordsOfRefusal } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { cleanReason } from "../use-booking-writes.ts";

type Decision = "approve" | "decline";

/** Why it was refused. The card tells the first two itself, as long as the request can only be declined. */
type Refusal = "taken" | "past" | "declined" | "gone" | "forbidden" | "unreachable";

function refusalOf(error: unknown, decision: Decision): Refusal | null {
  if (error instanceof OfflineStoreUnavailableError) return "unreachable";
  const status = statusOf(error);
  if (status === 403) return "forbidden";
  if (status === 410) return "past";
  if (refusalReasonOf(error) === "already_declined") return "declined";
  if (status === 409 && decision === "approve") return "taken";
  return status === 404 || status === 409 ? "gone" : null;
}

export function useDecision(id: Id) {
  const { lang, t, showToast, showFailure } = useStaff();
  const { write, relist } = useBoard();
  const isHere = useIsHere();
  const [busy, setBusy] = useState<Decision | null>(null);
  /** Of the last decision. */
  const [refusal, setRefusal] = useState<Refusal | null>(null);
  const words: Record<Refusal, string> = {
    taken: t.resSlotTaken,
    past: t.resSlotPast,
    declined: t.resAlreadyDeclined,
    gone: t.resRequestGone,
    forbidden: t.resModeRefused,
    unreachable: t.resUnreachable,
  };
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
        ? approveRequestDurable(id)
        : declineRequestDurable(id, cleanReason(typedReason)));
      // The book may show another month by now, which doesn't have this request.
      if (reservation && isHere.current) await write(id, reservation, async () => reservation);
      showToast(reservation ? done[decision] : kept[decision]);
      return true;
    } catch (error) {
      const why = refusalOf(error, decision);
      setRefusal(why);
      const isOnCard = isHere.current && (why === "taken" || why === "past");
      if (!isOnCard) showFailure((why && words[why]) || wordsOfRefusal(error, lang) || t.resReverted);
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
