// The clinic's discount cap, which only its owner may read and set.
import { useState } from "react";
import type { BillingSettings } from "../../../data/records/billing.ts";
import { statusOf } from "../../../data/requests/request-errors.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

/**
 * `settings` exists as undefined in the other states, so `cap.settings?.` can be read before the
 * state is checked.
 */
export type DiscountCap =
  | { state: "loading" | "unavailable" | "denied"; settings?: undefined }
  | { state: "ready"; settings: BillingSettings };

export function useDiscountCap() {
  const { db, isOwnerView } = useStaff();
  const read = useClinicReadWhen(isOwnerView, "getBillingSettings");
  const retry = useOneWrite();
  /** Why the last save was refused. It counts until the settings are read again. */
  const [refusal, setRefusal] = useState<{ error: unknown; shown: unknown } | null>(null);
  // Compared by identity: once a read brings another value, the refusal no longer counts, without
  // being cleared.
  const isRefused = refusal !== null && refusal.shown === read.value;
  const failure = isRefused ? refusal.error : read.failure;

  function cap(): DiscountCap {
    // A retry counts as loading, which also takes its button away while it runs.
    if (read.isLoading || retry.busy) return { state: "loading" };
    if (isReadable(read.value) && !isRefused) return { state: "ready", settings: read.value };
    return { state: statusOf(failure) === 403 ? "denied" : "unavailable" };
  }

  async function save(percent: number): Promise<void> {
    try {
      const stored = await db.setDiscountCap(percent);
      // This error carries no status, so the card stays ready and the form open.
      if (!isReadable(stored)) throw new Error("The answer has no cap");
      read.change(() => stored);
    } catch (error) {
      const status = statusOf(error);
      // No answer or a 400 leaves the form in place to try again. Others, such as 403 or 500,
      // replace it with a message.
      if (status !== null && status !== 400) setRefusal({ error, shown: read.value });
      // Thrown on so that the caller's guarded write learns of the failure.
      throw error;
    }
  }

  return { cap: cap(), save, retry: () => void retry.run(read.reload) };
}

/**
 * Rejects a missing cap, NaN and numbers sent as text.
 */
const isReadable = (settings: BillingSettings | null | undefined): settings is BillingSettings =>
  Number.isFinite(settings?.discountCapPct);
