// Asks whether there is an account with this e-mail or id, only to show a more precise message at the sign-in.
import type { Id } from "../../data/records/session.ts";
import { apiUrl } from "../../data/requests/api-fetch.ts";

const LIMIT_MS = 8000;

type Found = "registered" | "missing" | "unknown";

export const probeEmailExists = async (email: string): Promise<Found> =>
  email.trim() ? probe({ email: email.trim() }) : "unknown";

export const probeAccountExists = (account: Id): Promise<Found> => probe({ account });

async function probe(what: { email: string } | { account: Id }): Promise<Found> {
  try {
    const response = await fetch(apiUrl("/api/auth/email-exists"), {
      method: "POST",
      credentials: "omit",
      headers: { "content-type": "application/json" },
      body: JSON.stringify(what),
      signal: AbortSignal.timeout(LIMIT_MS),
    });
    const exists: unknown = response.ok ? (await response.json())?.exists : undefined;
    if (typeof exists !== "boolean") return "unknown";
    return exists ? "registered" : "missing";
  } catch {
    return "unknown";
  }
}
