// Nobody works in the app before agreeing to its terms. The server knows who still has to.
import { useEffect, useState } from "react";
import { apiFetch, readAnswerOrNull } from "../../data/requests/api-fetch.ts";
import { staffFetch } from "../../data/requests/staff-fetch.ts";

const ENDPOINTS = { staff: "/api/staff/consent", patient: "/api/portal/consent" };

type Kind = keyof typeof ENDPOINTS;

const ask = (kind: Kind, init?: RequestInit): Promise<Response> =>
  (kind === "staff" ? staffFetch : apiFetch)(ENDPOINTS[kind], init);

/** People agree only once, so the dialog's code comes when somebody has to. */
const loadDialog = async () => (await import("./ConsentDialog.tsx")).ConsentDialog;

/** Asks the server once, when it is mounted. Without an answer people can go on working. */
export function ConsentGate({ kind }: { kind: Kind }) {
  const [Dialog, setDialog] = useState<Awaited<ReturnType<typeof loadDialog>> | null>(null);

  useEffect(() => {
    let isShown = true;
    dialogIfNeeded(kind).then((dialog) => isShown && setDialog(() => dialog));
    return () => {
      isShown = false;
    };
  }, [kind]);

  async function agree(): Promise<boolean> {
    const answer = await ask(kind, { method: "POST" }).catch(() => null);
    if (answer?.ok) setDialog(null);
    return answer?.ok === true;
  }

  return Dialog && <Dialog kind={kind} agree={agree} />;
}

async function dialogIfNeeded(kind: Kind) {
  try {
    const response = await ask(kind);
    if (response.ok) {
      const answer = await readAnswerOrNull<{ needed?: unknown }>(response, ENDPOINTS[kind]);
      return answer?.needed === true ? await loadDialog() : null;
    }
    console.error("[ConsentGate] GET failed", kind, response.status);
  } catch (error) {
    console.error("[ConsentGate] GET error", kind, error);
  }
  return null;
}
