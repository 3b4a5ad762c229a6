// After a refused sign-in: asks whether any account has this e-mail, only to show a more precise message.
import { apiUrl } from "../../data/requests/api-fetch.ts";

const LIMIT_MS = 8000;

export async function probeEmailExists(email: string): Promise<"registered" | "missing" | "unknown"> {
  const trimmed = email.trim();
  if (!trimmed) return "unknown";
  try {
    const response = await fetch(apiUrl("/api/auth/email-exists"), {
      method: "POST",
      credentials: "omit",
      headers: { "content-type": "application/json" },
      body: JSON.stringify({ email: trimmed }),
      signal: AbortSignal.timeout(LIMIT_MS),
    });
    const exists: unknown = response.ok ? (await response.json())?.exists : undefined;
    if (typeof exists !== "boolean") return "unknown";
    return exists ? "registered" : "missing";
  } catch {
    return "unknown";
  }
}
