// Deletes the signed-in person's account, and with it everything of the clinic on this device. They can't sign in again, so
// nothing may wait here for them.
import { onAuthLoss } from "../../data/requests/auth-lost.ts";
import { signedInPerson } from "../../data/requests/held-session.ts";
import { staffFetch } from "../../data/requests/staff-fetch.ts";
import type { ShellRouter } from "../routes/router.ts";
import { askFirst, endStay } from "./staff-logout.ts";

const ANSWER_MS = 15_000;

type Router = Pick<ShellRouter, "replace">;
type Person = ReturnType<typeof signedInPerson>;

/**
 * "failed": the account is still there, as far as anybody knows. When the session turns out to be over, this never
 * settles, because the page is left.
 */
export async function deleteStaffAccount(
  router: Router,
  reason: string,
): Promise<"deleted" | "stays" | "failed"> {
  const person = signedInPerson();
  if ((await askFirst("deleteAccount")) === "stays") return "stays";
  if (!(await askToDelete(router, person, reason))) return "failed";
  await leaveForGood(router, { keepsUnsent: false });
  return "deleted";
}

async function askToDelete(router: Router, person: Person, reason: string): Promise<boolean> {
  const isOver = expectEnd(router, person);
  const body = JSON.stringify({ confirm: true, reason: reason.trim() || undefined });
  const answer = await staffFetch("/api/staff/account/delete", {
    method: "POST",
    headers: { "content-type": "application/json" },
    body,
    signal: AbortSignal.timeout(ANSWER_MS),
  }).catch(() => null);
  if (isOver()) return new Promise(() => {});
  if (answer && answer.status < 500) stopExpecting();
  return answer?.ok ?? false;
}

let stopExpecting = () => {};

/**
 * The answer may get lost after the account was deleted. Then the end of the session is the answer, whichever request finds
 * out: a second one for the deletion, which browsers also send by themselves, or a later one for something else. Should
 * the session have ended for another reason, unsent work stays on the device until the person signs in again.
 *
 * The returned function says whether the person has left. Then nothing more may be sent or ended here: it would hit
 * whoever signs in next.
 */
function expectEnd(router: Router, person: Person): () => boolean {
  const isSomebodyElse = () => ![person, undefined].includes(signedInPerson());
  let hasLeft = false;
  stopExpecting();
  stopExpecting = onAuthLoss(() => {
    if (isSomebodyElse()) return;
    hasLeft = true;
    return leaveForGood(router, { keepsUnsent: true });
  });
  return () => hasLeft || isSomebodyElse();
}

function leaveForGood(router: Router, what: { keepsUnsent: boolean }): Promise<unknown> {
  stopExpecting();
  return endStay("global", what, () => router.replace("/login"));
}
