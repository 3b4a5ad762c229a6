// For tests: the whole platform in memory on a known morning, and requests as one of its people.
import { allAreas } from "./all-areas.ts";
import type { PlatformSettings } from "./core/platform.ts";
import { createPlatform } from "./create-platform.ts";
import { startSession } from "./hosted-auth/sessions.ts";
import { demonstration } from "./seed/demonstration.ts";
import { demoSeats, seats } from "./seed/people.ts";

export type Person = keyof typeof seats;

/** Sends a request, its body as JSON, and answers what came back. */
export type Ask = (
  method: string,
  path: string,
  body?: unknown,
  headers?: Record<string, string>,
  // biome-ignore lint/suspicious/noExplicitAny: every test knows what it asked for
) => Promise<{ status: number; headers: Headers; body: any }>;

export const origin = "http://localhost:4310";

/** Everybody's. */
export const PASSWORD = "Garden 12";

/** A clinic that has its staff and no other records, so that a test knows every record. */
const emptyClinic = allAreas.filter((area) => !demonstration.includes(area));

export function openClinic(given: Partial<PlatformSettings> = {}, areas = emptyClinic) {
  const running = createPlatform(
    { startAt: "2025-03-09T08:00:00.000Z", demoPassword: PASSWORD, rateLimits: false, ...given },
    areas,
  );
  const { platform } = running;

  const ask: Ask = async (method, path, body, headers) => {
    const response = await running.fetch(
      new Request(new URL(path, origin), {
        method,
        headers,
        ...(body === undefined ? {} : { body: body instanceof Uint8Array ? body : JSON.stringify(body) }),
      } as RequestInit),
    );
    const text = await response.text();
    const isJson = response.headers.get("content-type") === "application/json";
    return { status: response.status, headers: response.headers, body: isJson ? JSON.parse(text) : text };
  };

  /** A new session of this person, past the second factor if they have one. */
  const session = (person: Person) => {
    const hasFactor = demoSeats.some((seat) => seat.id === seats[person].id && seat.hasSecondFactor);
    return startSession(platform, seats[person].userId, hasFactor ? "aal2" : "aal1");
  };

  const as = (person: Person): Ask => {
    const authorization = `Bearer ${session(person).access_token}`;
    return (method, path, body, headers) => ask(method, path, body, { authorization, ...headers });
  };

  /** The operator, at work in this person's seat. */
  const operatorAs = (person: Person): Ask => {
    const { id: seatId, clinicId, role, fullName: seatName } = seats[person];
    platform.store.insert("operatorSwitches", {
      ...{ id: crypto.randomUUID(), userId: seats.operator.userId, clinicId, role, seatId, seatName },
      ...{ startedAt: platform.clock.iso(), expiresAt: "9999-01-01T00:00:00.000Z" },
    });
    return as("operator");
  };

  const signIn = (email: string, password = PASSWORD) =>
    ask("POST", "/hosted-auth/sign-in", { email, password }, { "x-client-key": "tavrin-local" });

  return { ...running, ask, session, as, operatorAs, signIn };
}
