// The patient's request to delete their account, which goes to the clinic.
import { useState } from "react";
import { portalFetch } from "../../data/api/portal/requests.ts";
import { useOneWrite } from "../../kit/use-one-write.ts";

type AccountDeletion = {
  onSent: () => void;
  /** `isUnclear`: the clinic may have the request all the same. */
  onFailed: (isUnclear: boolean) => void;
};

export function useAccountDeletion({ onSent, onFailed }: AccountDeletion) {
  const [deleteReason, setDeleteReason] = useState("");
  const { busy: deleteBusy, run } = useOneWrite();

  const requestAccountDelete = () =>
    run(async () => {
      const reason = deleteReason.trim() || undefined;
      const mayArrive = navigator.onLine;
      const answer = await portalFetch("/api/portal/account/delete", {
        method: "POST",
        body: JSON.stringify({ confirm: true, reason }),
      }).catch(() => null);
      if (!answer?.ok) return onFailed(answer ? answer.status >= 500 : mayArrive);
      setDeleteReason("");
      onSent();
    });

  return { deleteReason, setDeleteReason, deleteBusy, requestAccountDelete };
}
