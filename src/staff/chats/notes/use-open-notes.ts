import type { Id } from "../../../data/records/session.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";

/** Opens the chart of a patient at its notes. */
export function useOpenNotes(): (patientId: Id) => void {
  const router = useShellRouter();
  return (patientId) => router.push(`/app/profiles/${encodeURIComponent(patientId)}?section=notes`);
}
