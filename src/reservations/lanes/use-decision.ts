// The clinic's answer to a request from the web site. Without a network it waits on this device.
import { useState } from "react";
import { refusalReasonOf } from "../../data/api/booking-decisions.ts";
import { approveRequestDurable, declineRequestDurable } from "../../data/clinic-data/durable-writes.ts";
import { OfflineStoreUnavailableError } from "../../data/offline/writes/write-through.ts";
import type { Id } from "../../data/records/session.ts";
import { statusOf } from "../../data/requests/request-errors.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useBoard } from "../board.ts";
import { cleanReason } from "../use-booking-writes.ts";

type Decision = "approve" | "decline";

/** Why it was refused. The first two stay on the card, because the request can only be declined then. */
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
  const { t, showToast } = useStaff();
  const { write } = useBoard();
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

  /** Answers whether the clinic has the decision, or will get it from this device. */
  async function decide(decision: Decision, typedReason = ""): Promise<boolean> {
    if (busy) return false;
    setBusy(decision);
    setRefusal(null);
    let isQueued = false;
    const send = async () => {
      const { reservation } = await (decision === "approve"
        ? approveRequestDurable(id)
        : declineRequestDurable(id, cleanReason(typedReason)));
      isQueued = !reservation;
      return reservation ?? { confirmedAt: null };
    };
    const whyRefused = (error: unknown) => {
      const why = refusalOf(error, decision);
      setRefusal(why);
      return why && words[why];
    };
    // Nobody sees this change: the request stays in its place until the clinic has answered.
    const undecided = { status: "requested", confirmedAt: new Date().toISOString() } as const;
    const isSaved = await write(id, undecided, send, whyRefused);
    setBusy(null);
    if (!isSaved) return false;
    const [here, done] =
      decision === "approve" ? [t.resApproveQueued, t.resApproved] : [t.resDeclineQueued, t.resDeclined];
    showToast(isQueued ? here : done);
    return true;
  }

  return {
    busy,
    refusal,
    approve: () => decide("approve"),
    decline: (typedReason: string) => decide("decline", typedReason),
  };
}
