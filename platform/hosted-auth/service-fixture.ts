// For tests: the sign-in service alone, with a clock that stands still until a test moves it.
import { Hono } from "hono";
import type { HostedSession } from "../../src/data/records/hosted-account.ts";
import { noteConnection } from "../core/client-address.ts";
import { Clock } from "../core/clock.ts";
import { outboxTable } from "../core/outbox.ts";
import type { Platform } from "../core/platform.ts";
import { Refusal } from "../core/refusal.ts";
import { Store } from "../core/store.ts";
import { createAccount } from "../identity/accounts.ts";
import { hashPasswordAtStart } from "../identity/passwords.ts";
import { peopleTables } from "../identity/people.ts";
import { hostedAuth } from "./service.ts";
import { presentCode } from "./switches.ts";

export const pageOrigin = "http://pages.example";

/**
 * Whatever is measured with platform.clock passes only through advance, so tests can check limits
 * to the millisecond.
 */
class StillClock extends Clock {
  /**
   * Tests count on this moment: a sign-in at 08:00 gives an access token that expires at 09:00.
   */
  #now = Date.parse("2025-03-09T08:00:00.000Z");

  override now(): number {
    return this.#now;
  }

  override advance(ms: number): void {
    this.#now += ms;
  }
}

/**
 * Each call makes its own database in memory, clock and settings, so a test can move time or
 * overwrite settings without touching another.
 */
export function startService() {
  const store = new Store(":memory:");
  // The cast hides from the compiler that only these three parts of a Platform are here. Code that
  // reads any other part gets undefined.
  const platform = {
    store,
    clock: new StillClock(),
    settings: {
      host: "127.0.0.1",
      pageOrigins: [pageOrigin],
      proxies: [],
      googleStandIn: true,
      phoneAppId: "example.clinic",
      rateLimits: true,
      demoPassword: null,
    },
  } as unknown as Platform;
  const service = hostedAuth(() => {});
  // The tables have to be there before the accounts are written into them.
  for (const tables of [peopleTables, outboxTable, service.tables ?? ""]) store.exec(tables);
  createAccount(platform, {
    id: "sara",
    email: "sara@clinic.example",
    passwordHash: hashPasswordAtStart(" Ward 7 "),
    demonstration: true,
  });
  createAccount(platform, {
    id: "secure",
    email: "secure@clinic.example",
    passwordHash: hashPasswordAtStart("Ward 8"),
    demonstration: true,
    totpSecret: "GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ",
  });
  const app = new Hono();
  service.routes?.(app, platform);
  // Answers for routes that sit on the app itself, outside the service with its own error handler.
  // Anything but a Refusal is thrown on, so that a test fails with the real error.
  app.onError((error) => {
    if (error instanceof Refusal) return error.answer();
    throw error;
  });

  /** Sends a request, perhaps from a certain address, and answers what came back. */
  async function ask(method: string, path: string, body?: unknown, token?: string, from?: string) {
    const request = new Request(new URL(path, "http://localhost"), {
      method,
      headers: {
        "x-client-key": "tavrin-local",
        // What browsers send when a page names no content type.
        "content-type": "text/plain;charset=UTF-8",
        ...(token ? { authorization: `Bearer ${token}` } : {}),
      },
      ...(body === undefined ? {} : { body: JSON.stringify(body) }),
    });
    noteConnection(request, from);
    const response = await app.request(request);
    // Every body is read as JSON, so pages and redirects have to be requested through app instead.
    return { status: response.status, headers: response.headers, body: await response.json() };
  }

  const signIn = (email: string, password: string, from?: string) =>
    ask("POST", "/hosted-auth/sign-in", { email, password }, undefined, from);

  // Throws on a failed sign-in, so that a test stops here and not later at a missing token.
  async function session(email: string, password: string): Promise<HostedSession> {
    const answer = await signIn(email, password);
    if (answer.status !== 200) throw new Error(`${email} cannot sign in: ${answer.status}`);
    return answer.body;
  }

  return {
    app,
    platform,
    ask,
    signIn,
    sara: () => session("sara@clinic.example", " Ward 7 "),
    secure: () => session("secure@clinic.example", "Ward 8"),
    code: () => presentCode(platform, "secure@clinic.example")?.code ?? "",
    refresh: (token: string) => ask("POST", "/hosted-auth/refresh", { refresh_token: token }),
  };
}
