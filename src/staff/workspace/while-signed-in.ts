// When the session ends, requests never settle. What somebody types outlives the session as a draft, so a draft that is
// being saved waits for its answer only as long as there can be one.
import { writesUnderWay } from "../../data/offline/writes/under-way.ts";
import { untilForgotten } from "../../data/page-memory.ts";
import { onAuthLoss } from "../../data/requests/auth-lost.ts";

/** Null when the session has ended. What is safe in the device's queue still answers. */
export async function whileSignedIn<Answer>(answer: Promise<Answer>): Promise<Answer | null> {
  const loss = Promise.withResolvers<null>();
  const giveUp = () => setTimeout(() => loss.resolve(null));
  const stopListening = onAuthLoss(() => void Promise.allSettled(writesUnderWay()).then(giveUp));
  const signOut = untilForgotten();
  signOut.addEventListener("abort", giveUp);
  try {
    return await Promise.race([answer, loss.promise]);
  } finally {
    stopListening();
    signOut.removeEventListener("abort", giveUp);
  }
}
