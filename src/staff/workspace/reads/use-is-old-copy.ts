// For what must not be taken for the clinic's present word, such as an allergy: whether a colleague may have changed it since.
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { Id } from "../../../data/records/session.ts";
import { useLasting } from "../../../kit/use-lasting.ts";
import { SLOW_MS } from "./ListReadState.tsx";
import type { Read } from "./use-read.ts";
import { useIsOnline } from "./use-sync-status.ts";

type OfPatient = { patientId: Id };

/** Of a patient whom only this device knows, the clinic has nothing newer. */
export function useIsOldCopy(read: Pick<Read<OfPatient>, "last" | "signals" | "failure">): boolean {
  const { last, signals, failure } = read;
  const isOnline = useIsOnline();
  const isSlow = useLasting(signals.servedFromCache, SLOW_MS);
  if (!last || isPendingId(last.patientId)) return false;
  return !isOnline || isSlow || failure !== undefined;
}
